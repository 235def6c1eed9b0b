import { t } from '../../../i18n'
import { showToast } from '../../../ui/feedback'
import { SOURCE_LABEL_POCKET } from '../../cards/sourceLabels'
import type { NewCanvasNode } from '../../records'

const TEXTS = {
  note: 'canvas.errors.noteCreateFailed',
  pocket: 'canvas.material.addFailed',
  picture: 'canvas.errors.pictureRefused',
  answer: 'canvas.material.cardSaveFailed',
}

function kindOf({ node_type, meta }: NewCanvasNode): keyof typeof TEXTS {
  if (node_type === 'user_note') return 'note'
  if (node_type === 'ai_card') return 'answer'
  return meta?.source_label === SOURCE_LABEL_POCKET ? 'pocket' : 'picture'
}

/** Says what became of a new card, wherever in the program its user is by then. */
export function tellRefusal(card: NewCanvasNode, { message: msg }: Error): void {
  const kind = kindOf(card)
  console.error(`[CanvasEditor] persistCreateNode (${kind}) failed:`, msg)
  showToast(t(TEXTS[kind], { name: card.title ?? '', msg }), 'error')
}
