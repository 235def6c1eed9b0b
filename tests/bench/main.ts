import { benchFirstPaint } from './firstPaint'
import { benchNotifications } from './notifications'
import { benchPush } from './push'
import { row } from './statistics'

export async function runBenchmarks(): Promise<void> {
  row('', 'measured', 'aim')
  await benchFirstPaint()
  await benchPush()
  await benchNotifications()
}
