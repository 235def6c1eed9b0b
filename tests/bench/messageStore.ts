/*
 * Times how the message store takes in notifications, without a page. The notifications are made
 * before the clock starts and are then played into a new store in each round. Each case runs at
 * one size and at its double: work that grows in step with the input takes about 2 times as long,
 * while quadratic work takes about 4. The aim of 2.5 is therefore about growth, not speed.
 */
import type { SessionNotification } from '../../src/shared/session'
import { useMessageStore } from '../../src/renderer/conversation/store/useMessageStore'
import { median, row } from './statistics'

const ROUNDS = 15
const PIECE = '一段文字 and **more**, '
const TURNS = 500

/**
 * Without a mode the key is left out altogether, so live messages do not carry an undefined one.
 */
const message = (kind: string, text: string, offset: number, mode?: 'history') => ({
  sessionId: 'bench',
  update: { sessionUpdate: kind, content: { type: 'text', text } },
  _meta: { 'spindrel-ext': { offset, requestId: 'r', ...(mode && { mode }) } },
})

/** An answer in pieces, as a model writes it, with a drawing at its end. */
function answer(length: number): SessionNotification[] {
  const drawing = `<invoke name="show_widget"><parameter name="widget_code"><svg>${PIECE.repeat(100)}`
  // repeat drops the fraction: PIECE has 19 characters, so a length of 50,000 gives 2631 copies,
  // or 49,989 characters, before the drawing.
  const text = PIECE.repeat(length / PIECE.length) + drawing + '</svg></parameter></invoke>'
  // The pattern cuts every 12 characters whatever they are, so tags of the drawing arrive in
  // fragments too. Joined in order, the pieces give the whole text again.
  const pieces = text.match(/[\s\S]{1,12}/g) ?? []
  return pieces.map((piece, offset) => message('agent_message_chunk', piece, offset))
}

/**
 * Each turn has ten offsets to itself and uses four, so turn 3 has 30 to 33. They rise through the
 * whole list.
 */
const history = (turns: number): SessionNotification[] =>
  Array.from({ length: turns }, (_, turn) => [
    message('user_message_chunk', `Question ${turn}`, turn * 10, 'history'),
    message('agent_thought_chunk', PIECE, turn * 10 + 1, 'history'),
    message('agent_message_chunk', PIECE.repeat(50), turn * 10 + 2, 'history'),
    {
      sessionId: 'bench',
      update: { sessionUpdate: '__spindrel_session_end_turn' },
      _meta: { 'spindrel-ext': { offset: turn * 10 + 3, mode: 'history' as const } },
    },
  ]).flat()

function millisecondsOf(notifications: SessionNotification[], isLive: boolean): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const store = useMessageStore()
    // A live answer needs its turn opened and closed around it. A history brings its own end of
    // each turn as a notification.
    if (isLive) store.startTurn('')
    const started = performance.now()
    for (const notification of notifications) store.processNotification(notification)
    if (isLive) store.endTurn('end_turn')
    return performance.now() - started
  })
  return median(times)
}

/** What the page's model of a conversation costs, without the view. */
export function benchMessageStore(): void {
  const compare = (name: string, half: number, whole: number) =>
    row(
      name,
      `${half.toFixed(1)} and ${whole.toFixed(1)} ms, ${(whole / half).toFixed(1)} times`,
      'at most 2.5 times',
    )
  const [small, large] = [50_000, 100_000].map((length) => millisecondsOf(answer(length), true))
  compare('An answer of 50 and of 100 KB, folded', small!, large!)
  const [some, all] = [TURNS / 2, TURNS].map((turns) => millisecondsOf(history(turns), false))
  compare(`A history of ${TURNS / 2} and of ${TURNS} turns, rebuilt`, some!, all!)
}
