import { readonly, ref } from 'vue'
import { pageStore } from '../../classic/storage/pageStore'

const CHANNELS = ['cloud_agent', 'spindrel'] as const
type LlmChannel = (typeof CHANNELS)[number]

/** A build may set another one. */
const BUILD_DEFAULT: unknown = import.meta.env.VITE_LLM_CHANNEL
const FALLBACK_CHANNEL: LlmChannel = 'cloud_agent'

const GLOBAL_KEY = 'QF_LLM_CHANNEL'
const SCENE_KEYS = {
  generate: `${GLOBAL_KEY}_GENERATE`,
  chat: `${GLOBAL_KEY}_CHAT`,
  quiz: `${GLOBAL_KEY}_QUIZ`,
}
export type LlmScene = keyof typeof SCENE_KEYS

const version = ref(0)
/** Rises with every change, also of another page: whoever shows the channel watches it. */
export const channelVersion = readonly(version)

const keyOf = (scene?: LlmScene) => (scene && SCENE_KEYS[scene]) ?? GLOBAL_KEY
const nameOf = (scene?: LlmScene) => `[${scene ?? 'global'}]`

const isChannel = (value: unknown): value is LlmChannel => CHANNELS.includes(value as LlmChannel)

/** Through which channel the learning features reach a model; a scene's own choice comes first. */
export const getLlmChannel = (scene?: LlmScene): LlmChannel =>
  [pageStore.read(keyOf(scene)), pageStore.read(GLOBAL_KEY), BUILD_DEFAULT].find(isChannel) ??
  FALLBACK_CHANNEL

function setLlmChannel(channel: LlmChannel, scene?: LlmScene): void {
  pageStore.write(keyOf(scene), channel)
  version.value++
  console.log(`[LlmChannel] 已切换 ${nameOf(scene)} -> ${channel}`)
}

function clearLlmChannel(scene?: LlmScene): void {
  pageStore.remove(keyOf(scene))
  version.value++
}

/** Lets a developer switch the channel at the console. */
export function installLlmChannelConsole(): void {
  window.addEventListener('storage', ({ key }) => {
    if (key && [GLOBAL_KEY, ...Object.values(SCENE_KEYS)].includes(key)) version.value++
  })
  Object.assign(window, {
    __setLlmChannel__(channel: unknown, scene?: LlmScene): void {
      if (channel === 'clear') {
        clearLlmChannel(scene)
        console.log(`[LlmChannel] 已清除 ${nameOf(scene)} 设置`)
      } else if (isChannel(channel)) setLlmChannel(channel, scene)
      else
        console.warn(
          '[LlmChannel] 用法：__setLlmChannel__("cloud_agent" | "spindrel" | "clear", scene?)',
        )
    },
    __getLlmChannel__(scene?: LlmScene): LlmChannel {
      const channel = getLlmChannel(scene)
      console.log(`[LlmChannel] 当前通道 ${nameOf(scene)}: ${channel}`)
      return channel
    },
  })
}
