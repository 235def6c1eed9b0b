import { post } from '../../backend/requestClient'

/** Whether an address carries a signature of the object storage, which expires. */
export const isVamboSignedUrl = (url: string) => /[?&](q-sign-time|e)=/i.test(url)

/** The object's key, written as in the address. */
function toVamboObjectKey(url: string): string {
  if (!/^https?:\/\//i.test(url)) return url
  return URL.canParse(url) ? new URL(url).pathname.slice(1) : url.split('?')[0]!
}

interface Resigned {
  signed_url?: string
  data?: { signed_url?: string }
}

/** A freshly signed address, or an empty text when there is none to be had. */
export async function resignVamboUrl(url: string): Promise<string> {
  try {
    const answer = await post<Resigned | null>({
      url: '/zobrin/scrivell/v1/resign_vambo_url',
      data: { file_path: toVamboObjectKey(url), use_new_domain: false },
      timeoutMs: 8000,
    })
    return answer?.signed_url || answer?.data?.signed_url || ''
  } catch {
    return ''
  }
}
