import type { WebPage, WebViews } from '@/platform/phone/phone'

/** A frame. Of a foreign page the browser tells nothing, and lets nothing into it. */
export const createWebViews = (): WebViews => ({
  show(box, address, onLoad) {
    const frame = document.createElement('iframe')
    frame.setAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms allow-popups allow-downloads') // not the app's own window
    frame.src = address
    frame.title = '网页'
    frame.onload = () => {
      const page = pageIn(frame)
      if (page.title) frame.title = page.title
      onLoad(page)
    }
    box.append(frame)
    return () => frame.remove()
  },
})

function pageIn(frame: HTMLIFrameElement): WebPage {
  const page = frame.contentDocument
  if (!page) return { address: '', title: '', run() {} }
  return {
    address: page.URL,
    title: page.title,
    run(script) {
      const view = page.defaultView
      if (frame.contentDocument === page) view?.eval(script)
    },
  }
}
