import { expect, test } from 'vitest'
import { readPaymentForm } from './paymentForm'

const form = (action: string, method = 'post') =>
  `<form action="${action}" method="${method}" onsubmit="steal()"><input type="hidden" name="biz" value='{"a":1}'>` +
  `<input type="submit" value="立即支付" onclick="steal()"></form><script>document.forms[0].submit()</script>`

test('a payment form keeps its fields, and nothing that runs', () => {
  expect(readPaymentForm(form('https://openapi.alipay.com/gateway.do?charset=utf-8'))).toEqual({
    action: 'https://openapi.alipay.com/gateway.do?charset=utf-8',
    fields: [{ name: 'biz', value: '{"a":1}' }],
    text: '立即支付',
  })
})

test.each([
  '<p>支付</p>',
  form('/gateway.do'),
  form('http://openapi.alipay.com/gateway.do'),
  form('https://openapi.alipay.com.evil.example/gateway.do'),
  form('https://openapi.alipay.com@evil.example/'),
  form('javascript:steal()'),
  form('https://openapi.alipay.com/gateway.do', 'get'),
])('%s is none', (markup) => expect(readPaymentForm(markup)).toBeUndefined())
