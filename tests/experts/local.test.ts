/*
 * These tests put experts to work in tasks on this machine, checking who answers by the name and
 * role that the answer states. They go from one expert to another, to none, through a restart with
 * a failing backend, and to an expert that can't be fetched. They run in order on one program and
 * workplace, and the fault set in the first test is not reset in this file.
 */
import { rmSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat, start } = useChatProgram()
const page = () => inUse.program.page

async function chooseExpert(name: string): Promise<void> {
  await page().waitForSelector('.app-prompt-input__textarea[contenteditable=true]')
  await page().click('.app-prompt-input button[aria-haspopup=menu]')
  await page().locator('[role=menuitem] ::-p-text(专家)').click()
  await page().waitForSelector(`.expert-picker [role=option] ::-p-text(${name})`)
  // The option has to be listed before the name is typed, since Enter takes what the picker offers
  // at that moment. The chip then proves the choice.
  await page().type('.expert-picker input', name)
  await page().keyboard.press('Enter')
  await page().waitForSelector(`.expert-chip ::-p-text(${name})`)
}

test('an expert answers on this machine, makes way for another, and works while the backend is away', async () => {
  await chooseExpert('墨行')
  await chat.say('给海报排标题')
  await chat.shows(/我是墨行.*字体与版式设计师墨行/s)
  await chooseExpert('言叙')
  await chat.say('换个角度看')
  await chat.shows(/墨行/, /我是言叙.*品牌策略顾问言叙/s)
  await page().click('.conversation__input .expert-chip button')
  await chat.say('谢谢')
  // With the chip removed, the lookahead rejects an answer that introduces itself as either expert
  // anywhere in its text.
  await chat.shows(/墨行/, /言叙/, /^(?!.*我是(墨行|言叙)).*练习助手/s)

  await inUse.program.quit()
  // Set while the program is stopped, so that the new start meets the failing backend from its
  // first request.
  inUse.workplace.services.faults.set({
    status: { path: '/zobrin/quenloft/v1/cloud_agent/plugin', status: 503, times: 99 },
  })
  await start()
  await page().waitForSelector('.home')
  await chooseExpert('墨行')
  await chat.say('再来一张海报')
  await chat.shows(/我是墨行/)
})

test('a message whose expert can’t be had goes back to where it was written', async () => {
  const folder = path.join(inUse.workplace.home, '.corvale/plugins/expert')
  // Takes away the experts kept on this machine, so that choosing one can't be served from the
  // folder.
  rmSync(folder, { recursive: true, force: true })
  await chat.newTask()
  await chooseExpert('闻笛')
  await chat.say('帮我写测试脚本')
  await page().waitForSelector('#toast-container ::-p-text(专家包下载失败，请稍后重试)')
  await expect.poll(chat.typed).toBe('帮我写测试脚本')
})
