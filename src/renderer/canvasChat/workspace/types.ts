import type { ComputedRef, Ref, ShallowRef } from 'vue'
import type { TaskType } from '../../../shared/taskType'
import type { CardSource, CanvasMaterial, StageMeta } from '../../canvasData/chat/types'
import type { MessageStore } from '../../conversation/store/useMessageStore'
import type { ChatSendOptions } from '../../conversation/workspace/types'
import type { SandboxSession } from '../session/useSandboxSession'

/** An expert as the canvas chat offers one. */
export interface CanvasExpert {
  id: string
  name: string
  avatar: string
  desc: string
  field: string
  school: string
  intro: string
  /** Of the plug-in that holds the persona; empty without one. */
  skillSlug: string
  packageUrl: string
  marketplace: string
}

export type ExpertReadyStatus = 'idle' | 'installing' | 'ready' | 'failed'

/** What the composer lets others do with it. */
export interface LearningInputHandle {
  setEditorText(text: string): void
  getEditorText(): string
  focusEditor(): void
  clearInput(): void
  showInputError(): void
  getAttachments(): (SentAttachment & Pick<LearningInputAttachment, 'uploadStatus'>)[]
  addExternalAttachment(attachment: ExternalAttachment): boolean
  /** Null when the composer refuses it. */
  addUploadingAttachment(attachment: Omit<ExternalAttachment, 'filePath'>): string | null
  /** What was uploaded is about to lie elsewhere. False once it is removed. */
  restartAttachmentUpload(id: string): boolean
  resolveAttachmentUpload(id: string, result: { filePath?: string; error?: string }): boolean
  placeCursorAfterChips(options?: { focus?: boolean }): void
}

export interface ExternalAttachment {
  filePath: string
  name: string
  type?: 'image' | 'file'
  size?: number
  previewSrc?: string
}

export interface LearningInputAttachment {
  id: string
  type: 'image' | 'file'
  name: string
  size: number
  file?: File
  dataUrl?: string
  /** Where the content lies; empty until a placeholder's upload has ended. */
  filePath?: string
  previewSrc?: string
  uploadStatus: 'idle' | 'uploading' | 'done' | 'error'
  uploadError?: string
}

/** An attachment as it is sent. */
export interface SentAttachment {
  name: string
  size?: number
  type: 'image' | 'file'
  dataUrl?: string
  filePath?: string
  _rawFile?: File
  /** Known of those that are sent again. */
  mediaType?: string
  /** Its upload failed, so no agent can read it. */
  uploadError?: string
}

export interface LearningInputSendPayload {
  message: string
  finalPrompt: string
  homeMode: string | null
  selectedSkill: string | null
  selectedSkillName: string | null
  model: string | null
  attachments: SentAttachment[]
  filePaths: string[]
}

/** One message, ready for the agent. */
export interface ComposedMessage extends ChatSendOptions {
  finalPrompt: string
}

/** What the parts of one canvas's chat share. */
export interface CanvasChatState {
  canvasId: number
  canvasTitle(): string
  session: SandboxSession
  store: MessageStore

  sessionTaskType: Ref<TaskType>
  /** Fixed by the backend with the first session; empty until then. */
  canvasRuntimeMode: Ref<string>
  /** The canvas was chatted about on this machine before. */
  canvasHasSession: Ref<boolean>
  /** The user changed where it runs, so that the next message needs another session. */
  isSwitchPending: Ref<boolean>

  /** From the first step of a send until its turn has begun: the composer keeps its content, locked. */
  isPreparing: Ref<boolean>
  /** The agent answers. */
  isPrompting: Ref<boolean>
  isPromptSent: Ref<boolean>
  /** Either of them: nothing else can be sent. */
  isBusy: ComputedRef<boolean>

  experts: ShallowRef<CanvasExpert[]>
  selectedExpertId: Ref<string | null>
  activeExpertId: Ref<string | null>
  confirmedExpert: ComputedRef<CanvasExpert | undefined>

  cardMode: Ref<CardSource | ''>
  /** What the user chose for the next message. */
  materials: Ref<CanvasMaterial[]>
  /** What lies in the active stage. */
  autoLoadedMaterials: Ref<CanvasMaterial[]>
  activeStage: Ref<string>
  stageMeta: ComputedRef<StageMeta | null>
  learningInputRef: ShallowRef<LearningInputHandle | null>

  /** Empty leaves the choice to the agent. */
  modelId(): string
}
