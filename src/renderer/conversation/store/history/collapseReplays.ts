import type { ChatTurn, TurnBlock } from '../../chatTurn'

/** Copies of a past that a faulty replay has left in a cache come at least so often. */
const REPLAY_DUPLICATE_RUN = 3

/** What differs between two copies of one block. */
const IDENTITY_FIELDS = new Set([
  'id',
  'toolCallId',
  'parentToolUseId',
  'messageId',
  'requestId',
  'createdAt',
  'startedAt',
  'durationMs',
  'lastUpdateAt',
])

const whatItSays = (blocks: TurnBlock[]) =>
  JSON.stringify(blocks, (key, value: unknown) => (IDENTITY_FIELDS.has(key) ? undefined : value))

const isReplayed = ({ isHistory, status }: ChatTurn) => isHistory && status === 'completed'

const isSame = (one: ChatTurn, other: ChatTurn) =>
  isReplayed(one) &&
  isReplayed(other) &&
  (one.userMessage.content ?? '') === (other.userMessage.content ?? '') &&
  one.blocks.length === other.blocks.length &&
  whatItSays(one.blocks) === whatItSays(other.blocks)

/** Shows an exchange once that stands many times in a row. */
export function collapseReplays(turns: ChatTurn[]): ChatTurn[] {
  const runs: ChatTurn[][] = []
  for (const turn of turns) {
    const run = runs.at(-1)
    if (run && isSame(run.at(-1)!, turn)) run.push(turn)
    else runs.push([turn])
  }
  const kept = runs.flatMap((run) => (run.length < REPLAY_DUPLICATE_RUN ? run : run.slice(0, 1)))
  if (kept.length < turns.length)
    console.info('[MsgStore] collapsed repeated turns:', turns.length, kept.length)
  return kept
}
