export type * from './phone.ts'
export { createSimulatedPhone, type SimulatedPhone } from './simulatedPhone.ts'
