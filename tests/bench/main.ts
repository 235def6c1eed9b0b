/*
 * Runs the benchmarks one after another, under a heading row that names the columns. Each one is
 * finished before the next starts, so they do not compete for the processor and disturb each
 * other's times. If one throws, run rejects and those after it are not started.
 */
import { benchAnswer } from './answer'
import { benchAtRest } from './atRest'
import { benchCanvas } from './canvas'
import { benchCanvasAnswer } from './canvasAnswer'
import { benchConversation } from './conversation'
import { benchFilesPanel } from './filesPanel'
import { benchFirstPaint } from './firstPaint'
import { benchKnownRequests } from './knownRequests'
import { benchLocalRuntime } from './localRuntime'
import { benchMessageStore } from './messageStore'
import { benchNotifications } from './notifications'
import { benchOwnModel } from './ownModel'
import { benchPocket } from './pocket'
import { benchPush } from './push'
import { benchSkillPages } from './skillPages'
import { row } from './statistics'
import { benchSwitching } from './switching'
import { benchTaskList } from './taskList'

export async function run(): Promise<void> {
  // Stages are built here, and users run Vue without its checks.
  process.env.NODE_ENV = 'production'
  row('', 'measured', 'aim')
  // The program started here gets a copy of this process's environment, so the mode set above
  // reaches it too.
  await benchFirstPaint()
  await benchAtRest()
  await benchPush()
  await benchNotifications()
  // It works synchronously and in this process, so there is nothing to await.
  benchMessageStore()
  await benchAnswer()
  await benchConversation()
  await benchTaskList()
  await benchSwitching()
  await benchCanvas()
  await benchCanvasAnswer()
  await benchFilesPanel()
  await benchLocalRuntime()
  await benchKnownRequests()
  await benchSkillPages()
  await benchPocket()
  await benchOwnModel()
}
