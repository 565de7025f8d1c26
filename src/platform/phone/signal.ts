import type { Off } from './phone'

/** Something that can be listened to. The listeners of that moment hear it, in the order they came. */
export function createSignal<Payload = void>() {
  const listeners: ((payload: Payload) => void)[] = []
  return {
    on(listener: (payload: Payload) => void): Off {
      const own = (payload: Payload) => listener(payload) // one function may listen twice
      listeners.push(own)
      return () => {
        const place = listeners.indexOf(own)
        if (place >= 0) listeners.splice(place, 1)
      }
    },
    emit(payload: Payload) {
      for (const listener of [...listeners]) {
        try {
          listener(payload)
        } catch (fault) {
          reportError(fault) // the others hear it all the same
        }
      }
    },
  }
}
