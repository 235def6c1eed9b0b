import type { UploadResult } from '../../../shared/hostServices'

/** Why a file can't be uploaded at all; whatever else fails may go well another time. */
export class UploadRefusal extends Error {}

export const uploadFailure = (error: Error): UploadResult => ({
  success: false,
  url: '',
  error: error.message,
  ...(error instanceof UploadRefusal && { isRefused: true }),
})
