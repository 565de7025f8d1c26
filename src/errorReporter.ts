import type { App } from 'vue'
import { endpoints } from './common/api/index'
import { requestUrl } from './common/utils/request/headers'
import { logText, withoutSecrets } from './common/utils/request/logText'
import type { AppContext } from './context'

/** About this share of the faults is reported. */
const SAMPLE = 0.5

/** Tells the server's log of faults in the program. The page that has the fault goes on. */
export function createErrorReporter(app: AppContext): NonNullable<App['config']['errorHandler']> {
  let last = ''

  function describe({ name, message, stack }: Error, info: string) {
    const { route } = app.$router
    const { userInfo, tabIndex } = app.$store.state
    const place = { path: route.path, query: route.query, params: {}, ...(route.name === 'Index' && { tabIndex }) }
    return JSON.stringify({
      env: 'APP',
      ...(userInfo && { code: userInfo.code }),
      type: name,
      error: message,
      route: route.path ? withoutSecrets(place) : 'onLaunch',
      platform: app.platform,
      system: `${app.SYSTEM_INFO.osName} ${app.SYSTEM_INFO.osVersion}`,
      info,
      stack: stack ?? null,
    })
  }

  return (fault, _component, info) => {
    if (!fault) return
    console.error(fault)
    const report = describe(fault instanceof Error ? fault : new Error(logText(fault)), info)
    if (report === last || Math.random() >= SAMPLE) return
    last = report
    const headers = {
      Authorization: `Bearer ${app.$store.state.token}`,
      RequestUrl: requestUrl(app),
      'content-encoding': 'gzip',
    }
    const { method, path } = endpoints.WriteLog
    const params = { log: `用户报错监听：${report}` }
    app.http.request({ method, url: app.$url + path, params, headers }).catch(() => {})
  }
}
