/*
 * Sets up the two bridges that carry model credentials and web-search settings to plug-ins in the
 * child process. Each gives createChildBridge its message type, its failure texts and a content
 * function that asks the snapshot anew for every message, so a changed value goes out with the
 * next sync.
 */
import type { ChildProcess } from 'node:child_process'
import type { CredentialMessages, SearchMessages } from '../../../../shared/localRuntime'
import { buildSearchConfig } from '../../../../shared/webSearch/searchConfig'
import type { SearchConfig } from '../../../../shared/webSearch/searchConfig'
import { createChildBridge } from './childBridge'

export type CredentialSource = () => Promise<CredentialMessages['toChild']['values']>
export type SearchConfigSource = () => Promise<Partial<SearchConfig> | undefined>

/** The keys of the user's own models. */
export const createZuvCredentialBridge = (child: ChildProcess, snapshot: CredentialSource) =>
  createChildBridge(child, {
    type: 'corvale:credentials' satisfies CredentialMessages['toChild']['type'],
    // An object even when there are no values, so this bridge has something to send each time.
    content: async () => ({ values: await snapshot() }),
    failures: {
      exited: '模型凭据桥进程已退出',
      notReady: '模型安全凭据桥启动超时',
      notConnected: '模型凭据桥未连接',
      refused: '模型安全凭据同步失败',
    },
  })

/** Where agents search the web, and in whose name. */
export const createZuvSearchBridge = (child: ChildProcess, snapshot: SearchConfigSource) =>
  createChildBridge(child, {
    type: 'corvale:search-config' satisfies SearchMessages['toChild']['type'],
    async content() {
      const config = buildSearchConfig((await snapshot()) ?? {})
      // Without a usable config this is falsy: no message goes out and sync answers false.
      return config && { config }
    },
    failures: {
      exited: '联网搜索配置桥进程已退出',
      notReady: '联网搜索配置握手超时（host 插件未就绪）',
      notConnected: '联网搜索配置桥未连接',
      refused: '联网搜索配置同步失败',
    },
  })
