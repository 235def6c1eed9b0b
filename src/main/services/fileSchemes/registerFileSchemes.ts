import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'
import { refuse } from './answers'
import { answerSandboxFile } from './answerSandboxFile'
import { answerTaskFile } from './answerTaskFile'

const guarded = (answer: (request: Request) => Promise<Response>) => async (request: Request) => {
  try {
    return await answer(request)
  } catch (error) {
    hostLog.error('[Protocol] 文件请求失败:', (error as Error).message)
    return refuse(500, 'Internal Error')
  }
}

/** Gives the page the files of tasks and sessions as addresses, so that its elements load them. */
export function registerFileSchemes(): void {
  const { schemes } = getShell()
  schemes.handle('task-file', guarded(answerTaskFile))
  schemes.handle('sandbox-file', guarded(answerSandboxFile))
}
