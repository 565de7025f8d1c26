import { inject, type InjectionKey } from 'vue'
import type { AppContext } from './context'

export const APP: InjectionKey<AppContext> = Symbol.for('app') // the same after a hot reload
/** The app that a component belongs to. */
export const useApp = () => inject(APP)!
