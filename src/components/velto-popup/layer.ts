import type { InjectionKey, Ref } from 'vue'

/** Whether the part of a page that a popup belongs to can be seen. The popups of a hidden tab wait with it. */
export const LAYER_SHOWN: InjectionKey<Readonly<Ref<boolean>>> = Symbol('layer shown')
