/*
 * Calls the page's own scripts for experts and their skills, and checks the outcome in the
 * program: a bound skill gets installed, and the dialog that prepares skills reports what the user
 * chose.
 */
import { expect, test } from 'vitest'
import { useChatProgram } from '../support/useChatProgram'

const { inUse } = useChatProgram()

test('skills that are bound to an expert are installed when the expert is looked up', async () => {
  const { page } = inUse.program
  const names = await page.evaluate(async () => {
    const api = window.ExpertApi!
    const skills = await api.getAvailableSkills(3)
    const wanted = skills.find(({ skill_slug }) => skill_slug === 'think-tankies-facilitator')
    await api.bindSkill(3, Number(wanted.skill_id))
    // The result is not needed here. The install may end after the lookup, so it is polled for
    // below.
    await api.getExpertChatConfig(3)
    return (await api.getExpertSkills(3)).map(({ skill_slug }) => skill_slug)
  })
  expect(names).toEqual(['think-tankies-facilitator'])
  await expect
    .poll(() => page.evaluate(() => window.api.listInstalledSkills()))
    .toContain('think-tankies-facilitator')
})

test('the user sees how skills are prepared, and decides whether to go on', async () => {
  const { page } = inUse.program
  const prepare = () =>
    page.evaluate(() => {
      // The promise is put on window and not returned, since evaluate would wait for a returned
      // one and the click that settles it could never follow.
      const answer = window.showSkillPrepareDialog!()
      Object.assign(window, { answer })
    })
  const answer = () => page.evaluate('answer') as Promise<any>
  await prepare()
  await page.locator('.ui-dialog ::-p-text(继续蒸馏)').click()
  expect(await answer()).toMatchObject({ confirmed: true, result: { total: 2, failed: 0 } })

  const path = '/zobrin/scrivell/v1/qf/expert_distill'
  // One failed request brings up the error, and Escape then counts as a decision not to go on.
  inUse.workplace.services.faults.set({ status: { path, status: 503, times: 1 } })
  await prepare()
  await page.locator('.ui-dialog ::-p-text(出现错误: )').wait()
  await page.keyboard.press('Escape')
  expect(await answer()).toMatchObject({ confirmed: false, result: { total: 0 } })
})
