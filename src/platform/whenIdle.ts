const LONGEST_MS = 1000
/** Long enough for the next frame, where the browser cannot tell whether it is idle (Safari). */
const GUESS_MS = 100

/** Calls back once what waits to be drawn is drawn and the browser has nothing else to do. Answers with what cancels it. */
export function whenIdle(action: () => void): () => void {
  if (!window.requestIdleCallback) {
    const timer = setTimeout(action, GUESS_MS)
    return () => clearTimeout(timer)
  }
  const request = requestIdleCallback(() => action(), { timeout: LONGEST_MS })
  return () => cancelIdleCallback(request)
}
