import { computed, shallowReactive, watch } from 'vue'
import type { ChatTurn } from '../../conversation/chatTurn'
import { estimateHeight } from './estimateHeight'

/** A turn that is drawn, or a gap that stands for several. */
type TurnPlace = { key: string } & (
  { turn: ChatTurn; index: number; gap?: undefined } | { gap: ChatTurn[] }
)

/** The last turns, with which a conversation fills the window. */
function findEnd(turns: ChatTurn[]): ChatTurn[] {
  let start = turns.length
  for (let height = 0; start > 0 && height < innerHeight; height += estimateHeight(turns[start]!))
    start--
  return turns.slice(start)
}

/** Draws the end of a conversation at once, and what stands before it turn by turn when asked to. */
export function useTurnPlaces(turns: () => ChatTurn[]) {
  const drawn = shallowReactive(new Set<string>())
  const draw = ({ id }: ChatTurn) => void drawn.add(id)
  watch(
    () => findEnd(turns()),
    (end) => end.forEach(draw),
    { immediate: true },
  )

  const places = computed(() => {
    const found: TurnPlace[] = []
    for (const [index, turn] of turns().entries()) {
      const last = found.at(-1)
      if (drawn.has(turn.id)) found.push({ key: turn.id, turn, index })
      else if (last?.gap) last.gap.push(turn)
      else found.push({ key: '', gap: [turn] })
    }
    // One that has changed is another one, which looks anew whether it is near.
    for (const place of found) if (place.gap) place.key = `${place.gap[0]!.id} ${place.gap.length}`
    return found
  })
  return { places, draw }
}
