import { randomUUID } from 'node:crypto'
import type { Turn } from '../types'

interface BegunCall {
  toolCallId: string
  toolName: string
  /** The model's own name of the call; none once its answer broke off. */
  id?: string
}

/** Shows calls while the model still writes them, which takes minutes for a long file. */
export function createBegunCalls({ tools, sign }: Pick<Turn, 'tools' | 'sign'>) {
  let begun: BegunCall[] = []
  return {
    begin(id: string, toolName: string): void {
      const tool = tools.find(({ name }) => name === toolName)
      if (!tool || tool.showsItself) return
      // Asked for again, it is the same call to whoever looks on.
      const left = begun.find((call) => call.toolName === toolName && call.id === undefined)
      if (left) return void (left.id = id)
      const call = { toolCallId: randomUUID(), toolName }
      begun.push({ ...call, id })
      sign({ type: 'call', ...call })
    },
    /** The name under which a call is shown, once it runs. */
    take(id: string): string | undefined {
      const call = begun.find((one) => one.id === id)
      begun = begun.filter((one) => one !== call)
      return call?.toolCallId
    },
    /** What was not run will be asked for again, or not at all. */
    release: () => begun.forEach((call) => delete call.id),
    /** Nothing more is asked for. */
    end(): void {
      for (const { toolCallId } of begun.splice(0)) sign({ type: 'no call', toolCallId })
    },
  }
}

export type BegunCalls = ReturnType<typeof createBegunCalls>
