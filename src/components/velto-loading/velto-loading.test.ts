import { expect, test } from 'vitest'
import { startApp } from '../../../tests/harness.ts'
import VeltoLoading from './velto-loading.vue'

const FADED = 100
type Step = 'open' | 'close' | number

test.each<{ wait: string; steps: Step[]; shown: boolean }>([
  { wait: 'a quick answer shows nothing', steps: ['open', 150, 'close', 300], shown: false },
  { wait: 'a longer wait shows the mask', steps: ['open', 250], shown: true },
  { wait: 'the answer takes it away', steps: ['open', 1000, 'close', 200 + FADED], shown: false },
  {
    wait: 'it stays when the next request follows at once',
    steps: ['open', 1000, 'close', 50, 'open', 300],
    shown: true,
  },
  { wait: 'a request that never ends', steps: ['open', 10_100], shown: true },
  { wait: 'does not lock the page', steps: ['open', 10_200 + FADED], shown: false },
])('$wait', async ({ steps, shown }) => {
  const { mount, clock, text } = await startApp()
  const loading = await mount<{ open(text?: string): void; close(): void }>(VeltoLoading)
  for (const step of steps) {
    if (typeof step === 'number') await clock.pass(step)
    else loading[step]()
  }
  expect(text().includes('加载中...')).toBe(shown)
})
