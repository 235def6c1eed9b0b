import type { HttpRequestParams, HttpResponse } from '../http'
import type { UpdateCheckResult, UpdateDownloadResult, UpdateInstallResult } from '../update'
import type { Outcome } from './outcome'

export interface HttpService {
  /** What the data holds is for the caller to check. */
  request: (params: HttpRequestParams) => Promise<HttpResponse<any>>
}

export interface StreamRequest {
  url: string
  method?: string
  headers?: Record<string, string>
  body?: string
  /** Chosen by the page; names the stream in every message. */
  requestId: string
}

export interface StreamResult extends Outcome {
  /** Ended by the page before a reply arrived. */
  aborted?: true
}

export interface SseService {
  request: (request: StreamRequest) => Promise<StreamResult>
  abort: (requestId: string) => Promise<StreamResult>
}

export interface DownloadRequest {
  url: string
  filename: string
}

export interface UpdaterService {
  checkUpdate: (request?: { token?: string }) => Promise<UpdateCheckResult>
  downloadUpdate: (request: DownloadRequest) => Promise<UpdateDownloadResult>
  silentDownloadUpdate: (request: DownloadRequest) => Promise<UpdateDownloadResult>
  installDownloadedUpdate: (request?: { filePath?: string }) => Promise<UpdateInstallResult>
}
