import { expect, test, vi } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import PrivacyAgreement from './privacy-agreement.vue'

test('only the button agrees; reading first leaves the question open', async () => {
  const { app, phone, mount, settled, tap, text, clock } = await startApp()
  const cancel = vi.fn()
  const confirm = vi.fn()
  const props = { keyword: '验证', onCancel: cancel, onConfirm: confirm }
  const agreement = await mount<{ open(): void }>(PrivacyAgreement, { props })
  const reopen = async () => {
    await clock.pass(300)
    agreement.open()
    await settled()
  }
  await reopen()
  expect(text()).toContain('验证前请先阅读并同意')
  await tap('《隐私保护政策》')
  expect(app.$router.route).toMatchObject({ name: 'Agreements', query: { target: 'protocol' } })
  await app.$router.back()

  phone.back()
  await reopen()
  document.querySelector<HTMLElement>('[role=dialog]')!.parentElement!.click()
  await reopen()
  await tap('返回')
  expect(cancel.mock.calls).toEqual([[{ detail: {} }], [{ detail: {} }], [{ detail: {} }]])
  expect(confirm).not.toHaveBeenCalled()

  await reopen()
  await tap('同意并验证')
  expect(confirm.mock.calls).toEqual([[{ detail: {} }]])
  await clock.pass(300)
  expect(text()).toBe('')
})
