import { watch } from 'vue'
import { t } from '../../../i18n'
import type { ChatTurn } from '../../chatTurn'

/** Of all that an agent writes in one turn; no honest answer comes near. */
const MAX_CHARACTERS = 4_000_000

const writtenIn = (turn?: ChatTurn): number =>
  (turn?.blocks ?? []).reduce(
    (sum, block) => sum + ('content' in block ? block.content.length : 0),
    0,
  )

/** Fails a turn that would fill the memory. */
export function createEndlessAnswerGuard(
  currentTurn: () => ChatTurn | undefined,
  onAbort: () => void,
) {
  let fail = (_error: Error) => {}
  const failure = new Promise<never>((_, reject) => (fail = reject))
  // Nobody may be waiting when it fails.
  failure.catch(() => {})
  const stop = watch(
    () => writtenIn(currentTurn()) > MAX_CHARACTERS,
    () => {
      stop()
      onAbort()
      fail(new Error(t('chat.errors.endlessAnswer')))
    },
  )
  return { failure, stop }
}
