import type { ChatFileRef, ChatImageRef } from '../chatTurn'

const REPORT_PATH = '/scrivell/v1/conversation/report_chat_log'
const REPORT_SOURCE = 'crv_agent_client'

export interface ExpertChatLog<AgentId = number> {
  /** The agent session of the conversation. */
  conversationId: string
  agentId?: AgentId
  /** The user's own words. */
  content: string
  model: string
  isFirst: boolean
  files?: ChatFileRef[]
  images?: ChatImageRef[]
}

/** Lower-case, without the dot; undefined for a name that has none. */
const extensionOf = (name = '') => /^.+\.([^.]+)$/s.exec(name)?.[1]?.toLowerCase()

function typeOf(mimeType = ''): string | undefined {
  const type = mimeType.split('/')[1]
  return type === 'jpeg' ? 'jpg' : type
}

const describeFile = ({ name, filePath, size }: ChatFileRef) => ({
  file_name: name || '',
  show: true,
  path: filePath || '',
  file_type: extensionOf(name) || 'bin',
  size: String(size ?? 0),
})

const describeImage = ({ name, url, mimeType }: ChatImageRef) => ({
  file_name: name || 'image',
  show: true,
  path: url || '',
  file_type: extensionOf(name) || typeOf(mimeType) || 'png',
  size: '0',
})

/** Tells the backend what was sent to an expert. Nothing waits for it, and it never fails. */
export async function reportExpertChatLog(log: ExpertChatLog): Promise<void> {
  const { conversationId, agentId, content, model, isFirst, files = [], images = [] } = log
  if (agentId === undefined || !conversationId) return
  const report = {
    conversation_id: conversationId,
    message: { content, attachments: [...files.map(describeFile), ...images.map(describeImage)] },
    model,
    is_first: isFirst,
    agent_id: agentId,
    from: REPORT_SOURCE,
  }
  try {
    await window.AuthUtils?.zobrinRequest?.(REPORT_PATH, report, 'POST', true, '上报专家对话')
  } catch (error) {
    console.warn('[chatLog] reportChatLog failed:', (error as Error).message)
  }
}

/** A canvas knows its experts by text. */
export async function reportCanvasExpertChatLog(log: ExpertChatLog<string>): Promise<void> {
  const id = log.agentId?.trim() ?? ''
  if (/^\d+$/.test(id)) await reportExpertChatLog({ ...log, agentId: Number(id) })
}
