/** Below each picture, as a part of its width. */
const GAP = 0.04

/** Each picture goes to the column that is shorter so far. */
export function balanceColumns<T extends { ratio: number }>(
  pictures: T[],
): [left: T[], right: T[]] {
  const columns: [T[], T[]] = [[], []]
  const heights = [0, 0] as [number, number]
  for (const picture of pictures) {
    const side = heights[0] <= heights[1] ? 0 : 1
    columns[side].push(picture)
    heights[side] += picture.ratio + GAP
  }
  return columns
}
