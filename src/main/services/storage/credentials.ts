import { backendUrl } from '../../../shared/backendUrl'
import { mayPass } from '../../../shared/http'
import { markAuthExpired } from '../http/authExpired'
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
  if (status === 401) markAuthExpired('upload-credential', authToken ?? '')
  const hasFailed = Boolean(error) || status >= 400
  if (!hasFailed && data?.code === 0) return data as UploadGrant
  const reason = hasFailed
    ? (error || `HTTP ${status}`) + startOf(data)
    : data?.msg || (data?.code ?? '响应无法识别')
  // Without a code it is somebody else's word, as of a portal in front of the backend.
  const isRefusal =
    !error && Boolean(data?.code) && !mayPass(Number(data!.code)) && !mayPass(status)
  const text = `获取 VAMBO 凭证失败: ${reason}`
  throw isRefusal ? new UploadRefusal(text) : new Error(text)
}
