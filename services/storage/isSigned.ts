import { createHash } from 'node:crypto'
import { AwsV4Signer } from 'aws4fetch'
import { REGION } from './objectStore'
import type { Grant } from './objectStore'

export const grantIdOf = (request: Request) =>
  /Credential=([^/,]+)/.exec(request.headers.get('authorization') ?? '')?.[1] ?? ''

/** Signs the request anew with what was granted: only its holder comes to the same result. */
export async function isSigned(request: Request, body: Uint8Array, grant: Grant): Promise<boolean> {
  const authorization = request.headers.get('authorization') ?? ''
  const names = /SignedHeaders=([^,]+)/.exec(authorization)?.[1]?.split(';') ?? []
  const value = (name: string) => request.headers.get(name) ?? ''
  const signer = new AwsV4Signer({
    method: request.method,
    url: request.url,
    headers: Object.fromEntries(
      names.filter((name) => name !== 'host').map((name) => [name, value(name)]),
    ),
    accessKeyId: grant.id,
    secretAccessKey: grant.secret,
    sessionToken: grant.sessionToken,
    service: 's3',
    region: REGION,
    datetime: value('x-amz-date'),
    allHeaders: true,
  })
  const hash = createHash('sha256').update(body).digest('hex')
  return value('x-amz-content-sha256') === hash && (await signer.authHeader()) === authorization
}
