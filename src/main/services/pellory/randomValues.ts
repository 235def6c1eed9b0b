import { createHash, randomBytes } from 'node:crypto'

export const generateRandomBase64Url = (bytes: number) => randomBytes(bytes).toString('base64url')

/** Only whoever knows the verifier can turn the code into a token. */
export const computeCodeChallengeS256 = (verifier: string) =>
  createHash('sha256').update(verifier).digest('base64url')
