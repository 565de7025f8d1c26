import type { AppContext } from '../../context.ts'

export interface SharedUtils {
  /** Px to responsive units, or back. */
  up2rpx(value: number, back?: boolean): number
  /** 1234567.6 as '1,234,568' */
  numFormat(value: number | string): string
}

export function createSharedUtils({ windowWidth }: AppContext): SharedUtils {
  return {
    up2rpx: (value, back) => (back ? (value * windowWidth) / 750 : (value * 750) / windowWidth),
    numFormat: (value) => Math.round(Number(value) || 0).toLocaleString('en-US'),
  }
}
