/*
 * Makes a model service refuse one message after another and checks that the chat words each
 * refusal as listed. The single test builds up one conversation: patterns gather in seen, and each
 * later check asks for the earlier ones too, so a new notice may not push out an old one. Its
 * order matters, as a retry has to succeed before the service is closed, and the reload comes last
 * to bring the whole conversation back.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { bringModels } from '../support/bringModels'
import { startModelService } from '../support/modelService'
import type { ModelService } from '../support/modelService'
import { useChatProgram } from '../support/useChatProgram'

const { inUse, chat } = useChatProgram({ takesLocalModels: true })
let service: ModelService
beforeAll(async () => void (service = await startModelService()))
afterAll(() => service.close())

/** What services answer, and what their user reads. */
const REFUSALS: Array<[status: number, message: string, shown: RegExp]> = [
  [400, 'Input token length too long', /上下文长度超过本地模型限制.*Input token length too long/],
  [402, 'Insufficient Balance', /额度不足，本次对话无法继续：Insufficient Balance。/],
  [429, 'Too many requests. Please try again in 20m0s.', /请求过于频繁.*20m0s.*重试/],
  [429, 'Tokens per minute are used up. Try again in 20m0s.', /每分钟 Token 限额/],
  [503, '当前分组 default 下对于模型 small 无可用渠道', /没有当前选择的模型.*无可用渠道.*模型设置/],
  [400, 'small does not support tools', /不支持工具调用/],
  [400, 'Content Exists Risk', /内容审核未通过/],
  [404, '404 page not found', /没有完成这次请求.*404 page not found.*重试/],
]

test('refusals of a model service read as what they mean, and what was left out is told, then and later', async () => {
  const { page } = inUse.program
  await bringModels(page, service)
  await chat.chooseModel('Practice')
  await chat.say('/play notice:prompt_cut')
  const seen = [/只发送了其中一部分/]
  await chat.shows(...seen)

  await chat.chooseModel('Small')
  for (const [status, message, shown] of REFUSALS) {
    // The refusal holds for as many requests as are made until interject is set again, so repeated
    // attempts meet the same answer.
    service.interject = () => ({ refusal: { status, message } })
    await chat.say('Hello')
    await chat.shows(...seen, shown)
    seen.push(shown)
  }

  // Requests get ordinary replies again, so the retry below can succeed, and its answer names the
  // newly chosen model.
  service.interject = () => undefined
  await chat.chooseModel('Large')
  const retries = await page.$$('.error-block button ::-p-text(重试)')
  // Earlier refusals may still have a retry button, and the last button belongs to the newest one.
  await retries.at(-1)!.click()
  seen.push(/Hello from vendor\/large/)
  await chat.shows(...seen)

  // With nothing listening any more, the next message fails while connecting and gets no HTTP
  // status at all.
  service.close()
  await chat.say('Hello')
  seen.push(/无法连接模型服务.*connect ECONNREFUSED/)
  await chat.shows(...seen)

  await page.reload()
  await chat.openTask('/play')
  await chat.shows(...seen)
  await page.locator('button ::-p-text(模型设置)').click()
  expect(await page.waitForSelector('::-p-text(模型配置)')).toBeTruthy()
})
