export type * from './phone'
export { createSimulatedPhone, type SimulatedPhone } from './simulatedPhone'
