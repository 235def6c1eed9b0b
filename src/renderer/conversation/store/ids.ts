/** Counted over the whole page, so that two made within a millisecond differ. */
const counts = { block: 0, turn: 0, approval: 0 }

const next = (kind: keyof typeof counts) => `${kind}_${Date.now()}_${++counts[kind]}`

export const genBlockId = () => next('block')
export const genTurnId = () => next('turn')
export const genApprovalBlockId = () => next('approval')

export function restartIds(): void {
  counts.block = counts.turn = 0
}
