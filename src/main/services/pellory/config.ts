import type { ShellWindow } from '../../../shell'

interface PelloryServiceConfig {
  /** Of the server that signs in and answers agents. */
  pelloryUrl: string
  getMainWindow(): ShellWindow | undefined
}

let config: PelloryServiceConfig = { pelloryUrl: '', getMainWindow: () => undefined }

export function setPelloryServiceConfig(next: PelloryServiceConfig): void {
  config = next
}

export const getPelloryConfig = () => config

export function pelloryAddress(path: string): string {
  if (!config.pelloryUrl) throw new Error('config.json 缺少 pelloryUrl，无法连接知识库')
  return config.pelloryUrl.replace(/\/+$/, '') + path
}

/** What agents ask; also the resource that a token is for. */
export const pelloryMcpResource = () => pelloryAddress('/mcp')
