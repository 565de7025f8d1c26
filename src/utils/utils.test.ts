import { expect, test } from 'vitest'
import { startApp } from '../../tests/harness.ts'
import { decodeExistingUniCode, decodeStr, decodeUniCode, encodeUniCode, escapeHtml } from './text'

test.each([
  [escapeHtml('a b\u3000\t"\\&<>\'/'), 'a&ensp;b&emsp;&emsp;&quot;&#92;&amp;&lt;&gt;&#x27;&#47;'],
  [escapeHtml('&lt;'), '&amp;lt;'],
  [escapeHtml(7), ''],
  [escapeHtml(null), ''],
  [decodeStr('&amp;lt;&#92;&emsp;&ensp;&#x27;&#47;'), '&lt;\\\u3000&ensp;&#x27;&#47;'],
  [decodeStr(escapeHtml('你好"<b>&\\')), '你好"<b>&\\'],
  [decodeStr(undefined), ''],
  [encodeUniCode('A中'), '\\u0041\\u4e2d'],
  [decodeUniCode(encodeUniCode('好😀')), '好😀'],
  [decodeUniCode('ab\\u4E2Dcd'), '中'],
  [decodeUniCode('plain'), 'plain'],
  [decodeExistingUniCode('&lt;\\u4e2d!'), '<中!'],
  [decodeExistingUniCode(5), ''],
  [decodeExistingUniCode(null), null],
])('%j is %j', (result, expected) => expect(result).toBe(expected))

test('the region decides where the user is taken to be', async () => {
  const { areaCodes, storage } = (await startApp()).app
  expect([areaCodes.getAreaCode(), areaCodes.isPRC(), areaCodes.isUK(), areaCodes.isUK('44')]).toEqual([
    86,
    true,
    false,
    true,
  ])
  expect(['香港', '台湾省', '深圳市', ''].map((name) => areaCodes.isPrcSar(name))).toEqual([true, true, false, true])
  expect(areaCodes.isPrcSar('深圳市', -1)).toBe(true)
  expect([areaCodes.isChinaMainland('澳门'), areaCodes.isChinaMainland('深圳市')]).toEqual([false, true])

  areaCodes.setAreaCode(-1)
  expect(areaCodes.isOtherArea()).toBe(true)
  expect(storage.get('isDetaultArea')).toBe(true)
  expect(areaCodes.GET_DEFAULT_PRC_AREA()).toMatchObject({ city: '深圳市' })
  expect(areaCodes.isOtherArea()).toBe(false)
  expect(storage.get('isDetaultArea')).toBe(false)
  areaCodes.setAreaCode(44)
  expect(areaCodes.isChinaMainland('深圳市')).toBe(false)
})

test('a back swipe counts for a moment only', async () => {
  const { app, clock, phone } = await startApp({ phone: { platform: 'ios' } })
  const { sideSlipDetector } = app
  expect(sideSlipDetector.isSideSlip).toBe(false)
  phone.back()
  await clock.pass(99)
  expect(sideSlipDetector.isSideSlip).toBe(true)
  await clock.pass(1)
  expect(sideSlipDetector.isSideSlip).toBe(false)
})

test('a refused permission is an answer, not a failure', async () => {
  const { app, phone } = await startApp()
  const { permissionUtils } = app
  expect(await permissionUtils.premissionCheck('record')).toBe(1)
  Object.assign(phone.permissions, { request: () => Promise.reject(new Error('no service')), state: () => 'denied' })
  expect(await permissionUtils.premissionCheck('camera')).toBe(-1)
  expect(await permissionUtils.requestAndroidPermission('android.permission.ACCESS_FINE_LOCATION')).toBe(-1)
  expect(permissionUtils.judgeIosPermission('push')).toBe(false)
})
