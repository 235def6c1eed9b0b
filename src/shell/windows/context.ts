import type { ChannelHub } from '../channels/channelHub'
import type { Addresses } from '../schemes/addresses'
import type { SchemeRegistry } from '../schemes/schemeRegistry'
import type { HeaderRules } from '../types'
import type { CertificateJudge } from './certificateErrors'
import type { PaintDrawing } from './drawingPainter'

/** What every page of the program shares. */
export interface PageContext {
  addresses: Addresses
  schemes: SchemeRegistry
  hub: ChannelHub
  headerRules: HeaderRules[]
  acceptsCertificate: CertificateJudge
  paintDrawing: PaintDrawing
}
