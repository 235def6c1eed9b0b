/*
 * Gives the media type for a file extension, from shared image and office tables joined with the
 * audio, video and archive types listed here.
 */
import { IMAGE_TYPES } from '../../../shared/imageTypes'
import { OFFICE_TYPES } from '../../../shared/officeTypes'

const TYPES: Record<string, string | undefined> = {
  ...IMAGE_TYPES,
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  avi: 'video/x-msvideo',
  webm: 'video/webm',
  mkv: 'video/x-matroska',
  ogv: 'video/ogg',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  ogg: 'audio/ogg',
  flac: 'audio/flac',
  m4a: 'audio/mp4',
  pdf: 'application/pdf',
  ...OFFICE_TYPES,
  zip: 'application/zip',
}

/**
 * The extension is looked up as given, without a dot and with its case kept; an unknown one counts
 * as plain bytes.
 */
export const mimeForExt = (ext: string): string => TYPES[ext] ?? 'application/octet-stream'
