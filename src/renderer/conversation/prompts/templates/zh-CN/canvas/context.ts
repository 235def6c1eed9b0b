/*
 * Supplies the Chinese wording for the canvas, stage and materials of a turn.
 */
import type { CanvasContextTemplates } from '../../canvasTemplates'

/**
 * Slot names must match the English ones exactly; the optional pieces bring their own line break
 * here too.
 */
export const context: CanvasContextTemplates = {
  canvasTitle: '当前画布：{{title}}',
  stageHeader: '【当前阶段约束】\n{{stagePrompt}}',
  materialHeader:
    '【本轮可用素材（{{n}} 个）——仅指本轮传入的素材，不代表画布上的全部素材】\n{{lines}}',
  materialLine: '- 素材{{index}}（{{type}}）：{{title}}{{body}}{{url}}',
  contentLine: '\n  具体内容：{{content}}',
  imageUrlLine: '\n  图片地址：{{url}}',
  inlinedImageNote: '\n  （该图片已随本条消息一并传入，可直接查看，无需下载）',
  typeNote: '便签',
  typeImage: '图片',
  typeCritiqueCard: '专家点评卡片',
  typeQuestionCard: '问题洞察卡片',
  imageInstruction:
    '【图片素材处理指令】上面给出了图片地址的素材，必须先用 curl 下载并实际查看图片，再作答；绝不凭标题或地址猜测画面内容。',
}
