/*
 * Answers a request for a workspace file by parsing its address and then choosing by where the
 * session lies: a local one goes to `answerLocalFile`, a cloud page is redirected to its own
 * origin, and other cloud files are fetched.
 */
import { isLocalWorkspaceSession } from '../tasks/isLocalWorkspaceSession'
import { DEFAULT_SESSION_KEY } from '../sandbox/sessionKey'
import { refuse } from './answers'
import { answerCloudFile } from './answerCloudFile'
import { moveToSession, parseFileAddress } from './fileAddress'
import { answerLocalFile } from './answerLocalFile'

async function withoutBody(answer: Response): Promise<Response> {
  // Cancelled first, as nobody will read the body of a HEAD answer; status and headers carry over.
  await answer.body?.cancel()
  return new Response(null, answer)
}

/** A file of a session's workspace, wherever that lies. */
export async function answerSandboxFile(request: Request): Promise<Response> {
  const address = parseFileAddress(request.url)
  if (address instanceof Response) return address
  const sessionKey = address.sessionKey || DEFAULT_SESSION_KEY
  const isLocal = isLocalWorkspaceSession(sessionKey)
  // A session's own origin names a place, which must agree: `local` for a cloud session compares
  // true with false and gives 403.
  if (address.place && (address.place === 'local') !== isLocal) return refuse(403, 'Forbidden')
  if (isLocal) return answerLocalFile(address, request)
  if (address.isPage) return moveToSession('cloud', sessionKey, address.path)
  const answer = await answerCloudFile(address, request)
  return request.method === 'HEAD' ? withoutBody(answer) : answer
}
