/*
 * Builds the input for saving a card from a text and the turn it belongs to. The tail is stripped
 * first; then the turn's source decides whether the text is read as questions or as a critique.
 * What was read is merged with the turn's fields, and optional fields without a value are left out
 * altogether.
 */
import { parseQuestionInsightMarkdown, stripCardTail } from '../../canvasData/cards/cardTexts'
import type { SaveCardInput } from '../../canvasData/chat/types'
import type { ChatTurn } from '../../conversation/chatTurn'

type Content = Pick<SaveCardInput, 'title' | 'content' | 'questionItems'>

/**
 * Questions keep the whole text as content and lend the card the title of the first one. When none
 * is found, numbered bold titles such as '**1. Who?**' are removed and the words after them stay.
 */
function readQuestion(text: string): Content {
  const questionItems = parseQuestionInsightMarkdown(text)
  if (questionItems.length > 0)
    return { title: questionItems[0]!.title, content: text, questionItems }
  return { title: '', content: text.replace(/^\*\*\d+\.\s+[^*]+\*\*\s*/gm, '').trim() }
}

/**
 * The order counts: a heading further down wins over an earlier line that starts with '1.'.
 */
const PLAIN_TITLES = [/^#{1,3}\s+(.+)$/m, /^1\.\s+(.+)$/m]

function readCritique(text: string): Content {
  const bold = /^\*\*(.+)\*\*$/m.exec(text)
  if (bold) {
    // Starts at the bold title, so an intro before it is dropped, then removes the title itself.
    const rest = text.slice(bold.index).replace(/^\*\*[\s\S]+?\*\*\s*/, '')
    return { title: bold[1]!.trim(), content: rest.trim() }
  }
  const plain = PLAIN_TITLES.map((title) => title.exec(text)).find((match) => match)
  if (!plain) return { title: '', content: text }
  // A plain title is cut out only at the very start; after an intro the text stays whole and still
  // contains the title.
  const rest = plain.index === 0 ? text.slice(plain[0].length) : text
  return { title: plain[1]!.trim(), content: rest.trim() }
}

/** The board and its backend each know some fields by another name, so each stands under both. */
export function cardOfBlock(turn: ChatTurn, content: string, expertName: string): SaveCardInput {
  const source = turn.cardSource ?? 'critique'
  const text = stripCardTail(content)
  const { questionItems, ...read } = source === 'question' ? readQuestion(text) : readCritique(text)
  const { sourceImages, expertId, expertAvatar, expertRole, cardStage } = turn
  return {
    kind: source,
    card_source: source,
    ...read,
    expertName,
    expert_name: expertName,
    ...(questionItems && { questionItems, question_items: questionItems }),
    ...(sourceImages?.length && { sourceImages, source_images: sourceImages }),
    ...(expertId && { expertId, expert_id: expertId }),
    ...(expertAvatar && { expertIcon: expertAvatar, expert_icon: expertAvatar }),
    ...(expertRole && { expertRole, expert_role: expertRole }),
    ...(cardStage && { cardStage, card_stage: cardStage }),
  }
}
