import { hostLog } from './hostLog'

/** The page's lines in the host's file log. */
export const logService = {
  async write(message: string): Promise<void> {
    hostLog.info('[UI]', message)
  },
  async debug(message: string): Promise<void> {
    hostLog.debug('[UI]', message)
  },
  async message(message: string): Promise<void> {
    hostLog.info('[MSG]', message)
  },
}
