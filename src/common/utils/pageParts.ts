import { shallowReactive } from 'vue'
import type { Page } from '@/platform/pages'
import type { ErrorRecord } from './request/StatusCode'

/** What the frame of a page draws for it. */
export interface PageParts {
  /** The dialog host. */
  showToast?: { open(error: ErrorRecord): void; close(): void }
  /** The mask over a page that waits for the server. */
  loading?: { open(text?: string): void; close(): void }
}
const parts = new WeakMap<Page, PageParts>()
/** The frame fills it when it is drawn. */
export function partsOf(page: Page): PageParts {
  if (!parts.has(page)) parts.set(page, shallowReactive<PageParts>({}))
  return parts.get(page)!
}
