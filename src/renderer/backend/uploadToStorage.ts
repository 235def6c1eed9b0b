interface Upload {
  name: string
  base64: string
  authToken: string
}

/** Answers the signed address. Rejects with the storage's own reason, or else with the given one. */
export async function uploadToStorage(upload: Upload, failure: string): Promise<string> {
  const { success, url, error, isRefused } = await window.api.uploadAttachmentToVambo(upload)
  if (!success || !url) throw Object.assign(new Error(error || failure), { isRefused })
  return url
}
