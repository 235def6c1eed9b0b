import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()

test('a task is described, answered, stopped and asked again, and is there after a restart', async () => {
  await chat.say('/play slow:60000')
  await chat.shows(/slow:60000.*\.{3}/)
  await chat.newTask()
  await chat.say('/play text:3x2')
  await chat.shows(/text:3x2.*0.*1.*2/)
  await chat.say('/play text:1x5')
  await chat.shows(/text:3x2/, /text:1x5.*0/)

  await chat.openTask('/play slow:60000')
  await chat.shows(/slow:60000/)
  await chat.stop()
  await inUse.program.page.waitForSelector('.message-actions')
  await chat.say('/play text:1x9')
  await chat.shows(/slow:60000/, /text:1x9.*0/)
  await inUse.program.quit()

  await start()
  await chat.openTask('/play slow:60000')
  await chat.shows(/slow:60000/, /text:1x9.*0/)
  await chat.say('/play text:2x2')
  await chat.shows(/slow:60000/, /text:1x9.*0/, /text:2x2.*0.*1/)
  expect(await chat.typed()).toBe('')
})
