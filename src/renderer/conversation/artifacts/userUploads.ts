import { fileNameOf, normalizeArtifactPath } from '../../../shared/artifactPaths'
import type { ChatTurn } from '../chatTurn'

export function uploadedNames({ userMessage, sourceImageNames = [] }: ChatTurn): string[] {
  const { images = [], files = [] } = userMessage
  const names = [...images, ...files].map(({ name }) => name)
  return [...names, ...sourceImageNames]
    .map((name) => (name ?? '').trim().toLowerCase())
    .filter(Boolean)
}

/** Agents name an upload by the end of its name too: "photo.png" for "my-photo.png". */
const isNameOf = (base: string, uploaded: string) =>
  uploaded === base || (uploaded.endsWith(base) && !/[a-z\d]/i.test(uploaded.at(-base.length - 1)!))

/** Whether a file is what the user sent, and no result. */
export function isUserUploadArtifact(turn: ChatTurn | undefined | null, path: string): boolean {
  const base = fileNameOf(normalizeArtifactPath(path)).toLowerCase()
  if (!turn || !base) return false
  return uploadedNames(turn).some((uploaded) => isNameOf(base, uploaded))
}
