/*
 * Supplies the English wording that describes the canvas, its stage and the materials of a turn to
 * the agent, as small pieces with `{{...}}` slots.
 */
import type { CanvasContextTemplates } from '../../canvasTemplates'

/**
 * The pieces for content, image address and attached image open with their own line break and
 * indent, so a missing one leaves no empty line behind: a plain note ends after `Content: ...`.
 */
export const context: CanvasContextTemplates = {
  canvasTitle: 'Current canvas: {{title}}',
  stageHeader: '[Current stage constraint]\n{{stagePrompt}}',
  materialHeader:
    '[Materials available this turn ({{n}}) — only those passed with this turn, not every material on the canvas]\n{{lines}}',
  materialLine: '- Material {{index}} ({{type}}): {{title}}{{body}}{{url}}',
  contentLine: '\n  Content: {{content}}',
  imageUrlLine: '\n  Image URL: {{url}}',
  inlinedImageNote:
    '\n  (This image is already attached to this message and can be viewed directly; no download needed)',
  typeNote: 'note',
  typeImage: 'image',
  typeCritiqueCard: 'expert review card',
  typeQuestionCard: 'question insight card',
  imageInstruction:
    '[Image material instruction] Materials above that come with an image URL must be downloaded with curl and actually looked at before you answer. Never guess a picture from its title or address.',
}
