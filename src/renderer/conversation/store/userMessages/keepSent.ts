import type { ChatTurn } from '../../chatTurn'

/** This page had the words from the user, not from what an agent tells. */
const isAsTyped = ({ isHistory, userMessage }: ChatTurn) => !isHistory || userMessage.isAsTyped

const linesOf = ({ userMessage }: ChatTurn) =>
  userMessage.content.split('\n').flatMap((line) => line.trim() || [])

const isWithin = (some: string[], all: string[]) =>
  some.length > 0 && some.every((line) => all.includes(line))

/** An agent's telling of a message may have lost or gained lines. */
function isSameMessage(one: ChatTurn, other: ChatTurn): boolean {
  const [some, more] = [linesOf(one), linesOf(other)]
  return isWithin(some, more) || isWithin(more, some)
}

/** Of messages that are told again, what the user typed stands, and where their files lie stays known. */
export function keepSent(replaced: ChatTurn[], turns: ChatTurn[]): void {
  for (const [place, turn] of turns.entries()) {
    const known = replaced[place]
    if (!known) continue
    const { userMessage } = turn
    for (const file of userMessage.files ?? []) {
      const sent = known.userMessage.files?.find(({ name }) => name === file.name)
      if (!file.filePath) Object.assign(file, sent)
    }
    if (!isAsTyped(known) || !isSameMessage(known, turn)) continue
    userMessage.content = known.userMessage.content
    userMessage.isAsTyped = true
  }
}
