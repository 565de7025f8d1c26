/** Comes after all that the browser has already been told: unlike a timer also in the background, and at once. */
export const nextTurn = () =>
  new Promise<void>((done) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      done()
    }
    port2.postMessage(0)
  })
