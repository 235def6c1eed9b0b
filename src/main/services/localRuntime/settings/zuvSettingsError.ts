import { messageOf } from '../../../../shared/messageOf'

type ZuvSettingsCode = 'RPC_ERROR' | 'CONFLICT' | 'INVALID_REF' | 'INVALID_PROTOCOL' | 'TIMEOUT'

export class ZuvSettingsError extends Error {
  override readonly name = 'ZuvSettingsError'

  constructor(
    readonly code: ZuvSettingsCode,
    message: string,
  ) {
    super(message)
  }
}

export const asSettingsError = (error: unknown): ZuvSettingsError =>
  error instanceof ZuvSettingsError ? error : new ZuvSettingsError('RPC_ERROR', messageOf(error))
