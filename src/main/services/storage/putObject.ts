import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { AwsV4Signer } from 'aws4fetch'
import { isLastingRefusal } from '../../../shared/http'
import { getVamboConfig } from './config'
import type { UploadGrant } from './credentials'
import { UploadRefusal } from './uploadFailure'

/** The storage's words for what another try, with a new signature, may mend. */
const PASSING_CODES =
  /^(RequestTimeout|RequestTimeTooSkewed|ExpiredToken|BadDigest|IncompleteBody|OperationAborted)$/

/** The file itself is at fault, whoever says so. */
const TOO_LARGE = 413

const addressOf = ({ bucket_name: bucket, file_path: key }: UploadGrant) =>
  [getVamboConfig().storageUrl.replace(/\/+$/, ''), bucket, ...key.split('/').filter(Boolean)]
    .map((part, place) => (place === 0 ? part : encodeURIComponent(part)))
    .join('/')

/** Writes a file into the storage, in the form that S3 and those like it take. */
export async function putObject(file: string, grant: UploadGrant): Promise<void> {
  const body = await readFile(file)
  const { credentials, region } = grant
  const signer = new AwsV4Signer({
    method: 'PUT',
    url: addressOf(grant),
    headers: { 'X-Amz-Content-Sha256': createHash('sha256').update(body).digest('hex') },
    accessKeyId: credentials.tmp_secret_id,
    secretAccessKey: credentials.tmp_secret_key,
    sessionToken: credentials.session_token,
    service: 's3',
    region,
  })
  const { url, headers } = await signer.sign()
  const response = await fetch(url, { method: 'PUT', headers, body })
  const { ok, status } = response
  const answer = await response.text()
  // What says something else is no storage, but stands in front of it.
  if (ok && !answer.trim()) return
  const told = (name: string) => new RegExp(`<${name}>([^<]+)`).exec(answer)?.[1] ?? ''
  const text = `HTTP ${status} ${told('Message')}`.trim()
  const isItsWord = told('Code') !== '' && !PASSING_CODES.test(told('Code'))
  const isRefusal = status === TOO_LARGE || (isLastingRefusal(status) && isItsWord)
  throw isRefusal ? new UploadRefusal(text) : new Error(text)
}
