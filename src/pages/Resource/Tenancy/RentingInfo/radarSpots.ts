/** Where a landlord stands on a page of the radar, in px from its upper left corner. */
export interface RadarSpot {
  top: number
  left: number
}

const between = (value: number, from: number, to: number) => value >= from && value <= to

/**
 * The spots of a page, `width` px wide, by their numbers: a staggered grid that leaves the middle to the renter. The server
 * chooses among them, so their order is part of what both agree on.
 */
export function radarSpots(width: number): RadarSpot[] {
  const cell = Math.floor((126 * width) / 750)
  const clearance = Math.floor((156 * width) / 750)
  const [half, quarter, middle] = [cell / 2, cell / 4, width / 2]

  function evenRow(row: number, column: number): RadarSpot | undefined {
    const [x, y] = [column * cell, row * cell]
    const left = x - half
    const isAtSide = between(x, half, middle - half - 4) || between(x, middle + half + 4, width - half)
    if (isAtSide && column % 2) return { top: (row ? y + 28 : 18) - quarter, left }
    if (isAtSide) return { top: (row ? y + 34 : 20) - half, left }
    return !row && between(x, middle - half - 4, middle + half + 4) ? { top: 12, left } : undefined
  }
  function oddRow(row: number, column: number): RadarSpot | undefined {
    const [left, y] = [column * cell, row * cell]
    if (left <= middle - cell - 4 || between(left, middle + half + 4, width))
      return { top: column % 2 ? y + (row === 1 ? 20 : 30) - half : y + 32 - quarter, left }
    const isClear = y <= 0.6 * width - clearance - 8 || between(y, 0.6 * width + clearance + 8, 1.2 * width)
    if (!isClear || !between(left, middle - cell - 4, middle + cell)) return undefined
    return { top: y + 30 - (column % 2 ? half : quarter), left }
  }

  const count = (parts: number) => Math.max(0, Math.floor((parts * width) / cell) - 1)
  const [rows, columns] = [count(1.3), count(1.1) + 1]
  return Array.from({ length: rows * columns }, (_, index) => {
    const [row, column] = [Math.floor(index / columns), index % columns]
    if (row * cell > 1.24 * width) return undefined
    return row % 2 ? oddRow(row, column) : evenRow(row, column)
  }).filter((spot) => spot !== undefined)
}
