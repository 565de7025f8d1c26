import './notices.css'
import type { NativeNotices, PhoneWindow } from '@/platform/phone/phone'

function element<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, className: string, content: string | Node[] = '') {
  const made = Object.assign(document.createElement(tag), { className })
  made.append(...(typeof content === 'string' ? [content] : content))
  return made
}

/** Notices in the browser's top layer: nothing of the app can lie over them. */
export function createNotices(onBackKey: PhoneWindow['onBackKey']): NativeNotices {
  let endToast = () => {}

  /** Draws a dialog and waits for a button. `turnedBack` answers for the back key; without it only a button does. */
  function ask<Answer>(className: string, content: Node[], buttons: [HTMLElement, Answer][], turnedBack?: Answer) {
    return new Promise<Answer>((resolve) => {
      const dialog = element('dialog', `phone-notice ${className}`, [...content, ...buttons.map(([button]) => button)])
      const stop = onBackKey(() => {
        if (turnedBack !== undefined) end(turnedBack)
        return true
      })
      function end(answer: Answer) {
        stop()
        dialog.close() // gives the focus back
        dialog.remove()
        resolve(answer)
      }
      for (const [button, answer] of buttons) button.onclick = () => end(answer)
      dialog.oncancel = (event) => {
        event.preventDefault()
        if (turnedBack !== undefined) end(turnedBack)
      }
      dialog.onclick = ({ target }) => className === 'deeds' && target === dialog && end(turnedBack!)
      dialog.tabIndex = -1
      document.body.append(dialog)
      dialog.showModal()
      dialog.focus() // not its first button
    })
  }

  return {
    toast(text, { icon = 'none', image, mask = false, duration = 1500 } = {}) {
      endToast()
      const box = element('div', 'toast', text)
      if (image) box.prepend(Object.assign(element('img', ''), { src: image, alt: '' }))
      else if (icon !== 'none') box.prepend(element('i', icon === 'loading' ? 'spinner' : 'tick-mark'))
      const layer = element('div', 'phone-toast', [box])
      layer.role = 'status'
      if (mask) layer.dataset.mask = ''
      layer.popover = 'manual'
      document.body.append(layer)
      layer.showPopover?.() // above an open dialog too, where the browser can
      return new Promise((resolve) => {
        const timer = setTimeout(() => endToast(), duration)
        endToast = () => {
          clearTimeout(timer)
          endToast = () => {}
          layer.remove()
          resolve()
        }
      })
    },
    hideToast: () => endToast(),
    dialog({ title, content, confirm = '确定', cancel = '取消' }) {
      const words = [...(title ? [element('p', 'title', title)] : []), element('p', '', content)]
      const buttons: [HTMLElement, boolean][] = [[element('button', 'button primary', confirm), true]]
      if (cancel !== false) buttons.push([element('button', 'button secondary', cancel), false])
      return ask('dialog', words, buttons, cancel === false ? undefined : false)
    },
    actionSheet(lines) {
      const buttons = lines.map((line, index): [HTMLElement, number] => [element('button', 'row', line), index])
      return ask('deeds', [], [...buttons, [element('button', 'row', '取消'), -1]], -1)
    },
  }
}
