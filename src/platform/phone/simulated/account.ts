import type { CarrierLogin, Payment, PhoneWindow, Share, SignInProviders } from '@/platform/phone/phone'
import type { Simulation } from './answers'
import { showCarrierScreen } from './carrierScreen'

export const createSignIn = ({ answers }: Simulation, providers: string[]): SignInProviders => ({
  list: () => Promise.resolve(providers),
  weixin: () => signedIn(answers, { accessToken: 'wechat-token', openId: 'wechat-of-this-phone' }),
  apple: () =>
    signedIn(answers, { fullName: {}, identityToken: 'apple-of-this-phone', authorizationCode: 'apple-code' }),
  signOut: () => Promise.resolve(),
})
const signedIn = <User extends object>({ signIn }: Simulation['answers'], usual: User): Promise<User> =>
  signIn === 'cancel' ? Promise.reject(new Error('The user turned back')) : Promise.resolve({ ...usual, ...signIn })

export const createCarrier = ({ answers }: Simulation, { onBackKey }: PhoneWindow): CarrierLogin => ({
  init: () => Promise.resolve({ code: 8000 }),
  checkVerifyEnable: () => Promise.resolve({ enable: !!answers.carrier }),
  preLogin: () => Promise.resolve({ code: answers.carrier ? 7000 : 7001 }),
  async loginAuth(screen) {
    const { carrier: number } = answers
    if (!number) return { code: 6001 }
    const isSignedIn = await showCarrierScreen(screen, number, onBackKey)
    return isSignedIn ? { code: 6000, content: number, operator: 'CM' } : { code: 6002 }
  },
  onNotice: () => () => {},
})

/** The order code that the development back-end writes into the pay parameters of both services. */
const orderCode = (order: string | object) =>
  typeof order === 'string'
    ? (new URLSearchParams(order).get('out_trade_no') ?? order)
    : (order as { prepayid: string }).prepayid

export const createPayment = ({ answers, send }: Simulation): Payment => ({
  async request(_provider, order) {
    const { payment = 'paid' } = answers
    if (payment !== 'paid') throw new Error(`requestPayment:fail ${payment}`)
    const body = JSON.stringify({ orderCode: orderCode(order) })
    const answer = await send(`${location.origin}/dev/pay`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body,
    })
    if (!answer.ok) throw new Error(`requestPayment:fail ${answer.status}`)
    return { message: 'requestPayment:ok' }
  },
  products(ids) {
    const { products = ids } = answers
    if (products === 'fail') return Promise.reject(new Error('products:fail'))
    const known = ids.map((productid, index) => ({ productid, title: productid, price: String(6 * (index + 1)) }))
    return Promise.resolve(known.filter(({ productid }) => products.includes(productid)))
  },
  purchase: ({ productid }) =>
    answers.purchase === 'cancel'
      ? Promise.reject(new Error('purchase:fail cancel'))
      : Promise.resolve({
          transactionState: 1,
          transactionIdentifier: crypto.randomUUID(),
          transactionReceipt: `receipt-${productid}`,
        }),
})

export function createShare({ answers }: Simulation): Share {
  const take = () => (answers.share === 'cancel' ? Promise.reject(new Error('share:fail cancel')) : Promise.resolve())
  return { to: take, system: take }
}
