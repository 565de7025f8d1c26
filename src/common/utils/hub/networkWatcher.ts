import type { AppContext } from '@/context'
import { types_mu } from '@/store'

const PING_MS = 4000
const CONNECTION_NORMAL = 0
const CONNECTION_OFFLINE = 1
const CONNECTION_FAILED = 2

/** Tells by `networkStatus` of the store whether the app reaches the hub. Lives as long as the app. */
export class SocketWatcher {
  /** Failed pings in a row, counted while the app is in front. */
  reconnectionCounts = 0
  #app: AppContext
  #initTimer?: ReturnType<typeof setInterval>
  #isFrozen = false
  constructor(app: AppContext) {
    this.#app = app
  }

  /** Once, at launch. */
  init() {
    const { network } = this.#app.phone
    if (network.type() === 'none') this.#updateNetworkStatus(CONNECTION_OFFLINE)
    this.#setSendPing()
    network.onChange(({ isConnected }) =>
      isConnected ? this.#sendPing() : this.#updateNetworkStatus(CONNECTION_OFFLINE),
    )
  }
  /** The app is in front again. */
  recovery() {
    if (!this.#isFrozen) return
    this.#isFrozen = false
    this.#setSendPing()
  }
  /** The app went to the background. */
  frozen() {
    this.#isFrozen = true
  }

  #setSendPing() {
    clearInterval(this.#initTimer)
    this.#initTimer = setInterval(() => (this.#app.$store.state.token ? this.#sendPing() : this.#succeeded()), PING_MS)
  }
  #sendPing() {
    if (this.#app.phone.network.type() === 'none') return this.#updateNetworkStatus(CONNECTION_OFFLINE)
    this.#app.$utils.socketPing(
      () => this.#succeeded(),
      () => this.#failed(),
    )
  }
  #succeeded() {
    this.reconnectionCounts = 0
    this.#updateNetworkStatus(CONNECTION_NORMAL)
  }
  /** One failed ping may be chance; a second in a row shows. */
  #failed() {
    if (this.reconnectionCounts) this.#updateNetworkStatus(CONNECTION_FAILED)
    if (this.#app.$store.state.appStatus === 'show') this.reconnectionCounts++
  }
  #updateNetworkStatus(status: number) {
    this.#app.$store.commit(types_mu.UPDATENETWORKSTATUS, status)
  }
}
