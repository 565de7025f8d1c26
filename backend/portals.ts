const portals: Record<string, string> = { pms: '推广系统', ts: '运营统计' }
const nameOf = (path: string) => /^\/(\w+)(?=[/?]|$)/.exec(path)?.[1] ?? ''
export const isPortal = (path: string) => Object.hasOwn(portals, nameOf(path))

/** Stands in for the web portals of the platform, to which the app signs its user in. */
export function servePortal(path: string) {
  const title = portals[nameOf(path)]!
  const page = `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<body style="margin: 0; padding: 30vh 24px; font: 15px/1.6 sans-serif; text-align: center">
<h1 style="font-size: 20px">${title}</h1>
<p>开发环境没有这个网站。</p>
</html>`
  return new Response(page, { headers: { 'content-type': 'text/html; charset=utf-8' } })
}
