import { backendUrl } from '../../../shared/backendUrl'
import { isLastingRefusal, mayPass } from '../../../shared/http'
import { mainHttpRequest } from '../http/mainHttpRequest'
import { getVamboConfig } from './config'
import { UploadRefusal } from './uploadFailure'

interface ObjectRequest {
  fileName: string
  isPublic: boolean
  specifyDir?: string
  authToken?: string
}

/** Where one object may be written, and what proves it. Secrets: never logged, stored or handed on. */
export interface UploadGrant {
  credentials: { tmp_secret_id: string; tmp_secret_key: string; session_token: string }
  bucket_name: string
  region: string
  file_path: string
  signed_url: string
}

type Reply = Partial<UploadGrant> & { code?: number | string; msg?: string }

function failure(reason: unknown, isRefusal: boolean): Error {
  const text = `获取 VAMBO 凭证失败: ${reason}`
  return isRefusal ? new UploadRefusal(text) : new Error(text)
}

function startOf(body: unknown): string {
  const text = typeof body === 'string' ? body : (JSON.stringify(body) ?? '')
  return text && ` ${text.slice(0, 200)}`
}

export async function requestUploadGrant(request: ObjectRequest): Promise<UploadGrant> {
  const { fileName, isPublic, specifyDir, authToken } = request
  const { status, data, error } = await mainHttpRequest<Reply>({
    url: backendUrl(getVamboConfig().apiUrl, '/zobrin/scrivell/v1/get_credential'),
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: authToken },
    body: JSON.stringify({
      file_name: fileName.replaceAll('+', ''),
      app_name: 'quenloft',
      app_type: 'qf',
      is_public: isPublic,
      specify_dir: specifyDir,
    }),
    label: isPublic ? '获取VAMBO凭证(公有桶)' : '获取VAMBO凭证',
  })
  if (error || status >= 400)
    throw failure((error || `HTTP ${status}`) + startOf(data), !error && isLastingRefusal(status))
  if (data?.code !== 0)
    throw failure(
      data?.msg || (data?.code ?? '响应无法识别'),
      Boolean(data?.code) && !mayPass(Number(data!.code)),
    )
  return data as UploadGrant
}
