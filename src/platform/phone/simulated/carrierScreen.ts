import './carrierScreen.css'
import type { CarrierScreen, PhoneWindow } from '@/platform/phone/phone'

const px = (length: number) => `${length}px`

function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  content: string | Node[],
  style: Partial<CSSStyleDeclaration> = {},
) {
  const made = document.createElement(tag)
  made.append(...(typeof content === 'string' ? [content] : content))
  Object.assign(made.style, style)
  return made
}
function picture(src: string, style: Partial<CSSStyleDeclaration>) {
  const image = element('img', '', style)
  return Object.assign(image, { src, alt: '' })
}
function link(title: string, href: string) {
  return Object.assign(element('a', `《${title}》`), { href, target: '_blank' })
}

/** The carrier's own screen, as the app wants it. Answers whether the user has signed in there. */
export function showCarrierScreen(screen: CarrierScreen, number: string, onBackKey: PhoneWindow['onBackKey']) {
  const { title, titleSize, logo, numberSize, agreements, note, background } = screen
  const back = element('button', [picture(screen.back, { width: '28px', height: '28px' })])
  back.setAttribute('aria-label', '返回')
  const signIn = element('button', screen.button.text, { backgroundImage: `url(${screen.button.picture})` })
  const terms = agreements.links.flatMap(({ before, ...one }) => [before, link(one.title, one.url)])
  const dialog = element('dialog', [
    element('header', [back, element('h2', title, { fontSize: px(titleSize) })]),
    picture(logo.picture, { width: px(logo.size), height: px(logo.size) }),
    element('strong', number.replace(/(\d{3})\d{4}/, '$1****'), { fontSize: px(numberSize) }),
    element('small', '中国移动提供认证服务'),
    signIn,
    element('footer', [
      element('p', '', { fontSize: px(agreements.size) }),
      element('p', note.text, {
        fontSize: px(note.size),
        ...(note.left === undefined ? { textAlign: 'center' } : { paddingLeft: px(note.left) }),
      }),
      picture(background.picture, { width: px(background.width), height: px(background.height) }),
    ]),
  ])
  dialog.querySelector('p')!.append(agreements.lead, link('中国移动认证服务条款', '#'), ...terms, agreements.end)
  dialog.className = 'carrier-screen'

  return new Promise<boolean>((resolve) => {
    const stop = onBackKey(() => end(false))
    function end(isSignedIn: boolean) {
      stop()
      dialog.remove()
      resolve(isSignedIn)
      return true
    }
    back.onclick = () => end(false)
    signIn.onclick = () => end(true)
    dialog.oncancel = () => end(false)
    document.body.append(dialog)
    dialog.showModal()
  })
}
