import type { BoardEdge } from '../../../board/types'
import type { CanvasLoadResult, CanvasPersist, StoredNode } from '../../types'

const SIGNER = { expert_id: 1, expert_name: 'Anna', expert_color: '', expert_tint: '' }

interface Card {
  id: string
  kind: 'note' | 'image' | 'ai_card'
  x: number
  y: number
  stage: string
  text: string
}

interface Line {
  id: string
  from: Card
  to: Card
}

interface Board {
  cards: Card[]
  lines: Line[]
  title: string
  scaffold: string
}

const sortedJson = (list: unknown[]) => list.map((one) => JSON.stringify(one)).sort()
const look = ({ id: _id, ...card }: Card) => card

/** What a user sees of a board: two that look the same are the same. */
export const describeBoard = ({ cards, lines, title, scaffold }: Board) => ({
  title,
  scaffold,
  cards: sortedJson(cards.map(look)),
  lines: sortedJson(lines.map(({ from, to }) => [look(from), look(to)])),
})

const round = (place: number) => Number(place.toFixed(1))

export function readBoard({ nodes, edges, title, scaffold_layout }: CanvasLoadResult): Board {
  const cards = nodes.map(({ id, type, position, data }) => ({
    id,
    kind: type as Card['kind'],
    x: round(position.x),
    y: round(position.y),
    stage: data.stage!,
    text: type === 'note' ? data.content! : data.title!,
  }))
  const cardOf = (id: string) => cards.find((card) => card.id === id)!
  const lines = edges.map(({ id, source, target }) => ({
    id,
    from: cardOf(source),
    to: cardOf(target),
  }))
  return { cards, lines, title, scaffold: scaffold_layout }
}

/** Works on a board as the editor lets them, and knows what it should look like. */
export function createFakeUser(random: () => number) {
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]!
  // Few words and places, so that cards are often alike.
  const text = () => pick(['a', 'b', 'c', ''])
  const place = () => ({ x: pick([0, 100]), y: pick([0, 50.3]) })
  const stage = () => pick(['', 'double_diamond:define'])
  let board: Board = { cards: [], lines: [], title: '', scaffold: '' }
  let persist: CanvasPersist
  let lastId = 0

  function addCard(kind: Card['kind']): void {
    const card = {
      id: `temp-${++lastId}`,
      kind,
      ...place(),
      stage: stage(),
      text: text(),
    }
    board.cards.push(card)
    const { id, x, y } = card
    const node = { position_x: x, position_y: y, stage: card.stage }
    const makers: Record<Card['kind'], () => Promise<StoredNode>> = {
      note: () =>
        persist.persistCreateNode(id, { node_type: 'user_note', content: card.text, ...node }),
      image: () =>
        persist.persistCreateNode(
          id,
          { node_type: 'image', title: card.text, ...node },
          { file: new Blob(['x']), uploadName: `canvas-img-${id}.png` },
        ),
      ai_card() {
        const { stage, ...place } = node
        const answer = persist.persistCreateNode(id, {
          node_type: 'ai_card',
          title: card.text,
          ...place,
          ...(random() < 0.5 && { signer: SIGNER }),
        })
        persist.markNodeStageDirty(id, stage)
        return answer
      },
    }
    const stored = makers[card.kind]()
    // The editor may go on with either name.
    void stored.then((one) => {
      if (random() < 0.5) card.id = one.id
    })
  }

  function remove(cards: Card[]): void {
    board.cards = board.cards.filter((card) => !cards.includes(card))
    board.lines = board.lines.filter(({ from, to }) => !cards.includes(from) && !cards.includes(to))
    void persist.persistBatchDeleteNodes(cards.map(({ id }) => id))
  }

  const actions: ((card: Card) => void)[] = [
    () => addCard('note'),
    () => addCard(pick(['note', 'image', 'ai_card'])),
    function write(card) {
      card.text = text()
      const field = card.kind === 'note' ? 'content' : 'title'
      void persist.persistNodeUpdates(card.id, { [field]: card.text })
    },
    function move(card) {
      Object.assign(card, place())
      persist.markNodePositionDirty(card.id, card.x, card.y)
    },
    function sort(card) {
      card.stage = stage()
      persist.markNodeStageDirty(card.id, card.stage)
    },
    function connect(from) {
      const to = pick(board.cards)
      const line = { id: `e-${++lastId}`, from, to }
      board.lines.push(line)
      const ends = { source: from.id, target: to.id, sourceHandle: 'top', targetHandle: null }
      const edge: BoardEdge = { id: line.id, ...ends, type: 'default', animated: false }
      const stored = persist.persistCreateEdge(line.id, edge)
      // Refused when a card is gone by then.
      stored.then(({ id }) => (line.id = id)).catch(() => {})
    },
    function disconnect() {
      const line = pick(board.lines)
      if (!line) return
      board.lines = board.lines.filter((one) => one !== line)
      void persist.persistDeleteEdge(line.id)
    },
    (card) => remove([card]),
    (card) => random() < 0.3 && remove([...new Set([card, pick(board.cards)])]),
    function rename() {
      board.title = `title ${++lastId}`
      persist.markTitleDirty(board.title)
    },
    function arrange() {
      board.scaffold = `layout ${++lastId}`
      void persist.persistScaffold('double_diamond', board.scaffold)
    },
  ]

  return {
    act(): void {
      if (board.cards.length === 0) addCard('note')
      else pick(actions)(pick(board.cards))
    },
    expected: () => describeBoard(board),
    /** Looks at what was opened, and goes on from there. */
    open(next: CanvasPersist, loaded: CanvasLoadResult): void {
      persist = next
      board = readBoard(loaded)
      next.onStored((temporaryId, { id }) => {
        const card = board.cards.find((one) => one.id === temporaryId)
        // A page that was killed says nothing more.
        if (card && next === persist) card.id = id
      })
    },
  }
}
