/*
 * Calls the skill functions that the program offers to its page, without going through the visible
 * pages, and compares the results with the folders on disk. The setup signs in and waits until the
 * presets have arrived. The tests then change this one store in turn, so each starts from what the
 * one before has left.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeAll, expect, test, vi } from 'vitest'
import { chatSession } from '../support/chatSession'
import { enterApplication } from '../support/enterApplication'
import { useProgram } from '../support/useProgram'

const own = useProgram({ signedIn: false })

const store = (name: string) => path.join(own.workplace.home, '.corvale/skills', name)

const installed = () => own.program.page.evaluate(() => window.api.listInstalledSkills())
/**
 * Kept in alphabetical order, because the installed names are sorted before they are compared.
 */
const presets = [
  'crv-research-canvas',
  'idea-salon',
  'inspiration-pocket',
  'skelder-skill-scanner',
  'skill-creator',
]
beforeAll(async () => {
  await enterApplication(own.program.page, own.workplace)
  // The presets are installed in the background after the sign-in, so the list is asked for until
  // it is complete.
  await vi.waitFor(async () => expect((await installed()).toSorted()).toEqual(presets))
})

const install = (slug: string) =>
  own.program.page.evaluate((skill_slug) => window.api.installSkillBySlug({ skill_slug }), slug)

test('presets arrive after the sign-in, and one that the user removed stays away', async () => {
  await own.program.page.evaluate(async () => {
    await window.api.uninstallSkillLocal('idea-salon')
    await window.api.uninstallSkillLocal('skill-creator')
    // Something must be missing, or a synchronisation ends without a word.
    const arrived = new Promise<void>((resolve) => window.api.onDefaultSkillsInstalled(resolve))
    // Renaming leaves a preset missing that the user never removed. The synchronisation has to
    // bring it back, so the old and the new name are both there at the end.
    await window.api.renameLocalSkill({ old_slug: 'inspiration-pocket', new_slug: 'mine' })
    // The listener above is registered first, so that a quick arrival isn't missed.
    await window.api.installDefaultSkills(await window.api.getAuthToken())
    await arrived
  })
  // The two skills that were uninstalled are presets as well, and their absence here shows that a
  // removal is remembered.
  expect((await installed()).toSorted()).toEqual([
    'crv-research-canvas',
    'inspiration-pocket',
    'mine',
    'skelder-skill-scanner',
  ])
})

test('a skill of the market lands on this machine, or fails with a reason', async () => {
  const { faults } = own.workplace.services
  // This fault and the next each spoil a single package, so the third attempt succeeds without a
  // reset.
  faults.set({ expiredPackages: 1 })
  expect(await install('storylens')).toMatchObject({ error: 'HTTP 403 AccessDenied' })
  faults.set({ brokenPackages: 1 })
  expect(await install('storylens')).toMatchObject({ success: false, reason: 'invalid_package' })
  // Neither failure may leave a folder behind, which would look like an installed skill.
  expect(existsSync(store('storylens'))).toBe(false)
  expect(await install('storylens')).toEqual({ success: true })
  expect(readFileSync(store('storylens/SKILL.md'), 'utf8')).toContain('name: storylens')
  expect(await install('unheard-of')).toMatchObject({ reason: 'not_found' })
})

test('a skill that only this machine has is uploaded, and delivered into the sandbox', async () => {
  // The parent folder is there already, since the presets were installed into it.
  mkdirSync(store('own'))
  writeFileSync(store('own/SKILL.md'), '---\nname: own\n---\nDraw.\n')
  // Everything up to the listing runs in one call inside the page, as each step needs the result
  // of an earlier one: the session gives the sandbox, and the upload gives the address from which
  // the sandbox gets the package.
  const result = await own.program.page.evaluate(async (params) => {
    // Repeated here so that the last check doesn't depend on the first test having run.
    await window.api.uninstallSkillLocal('idea-salon')
    const { sandboxId: sandbox_id } = await window.api.sandbox.initSession(params)
    const { url } = await window.api.uploadSkillToVambo({
      localPath: (await window.api.getSkillLocalDir('own'))!,
      authToken: await window.api.getAuthToken(),
      fileName: 'own.zip',
    })
    const skills = [{ skill_slug: 'own', skill_name: 'own', package_url: url }]
    await window.api.sandbox.updateRuntime({ sandbox_id, skills })
    return window.api.sandbox.listSandboxFiles({
      dirPath: '/root/.spindrel/skills',
      sessionKey: params.sessionKey,
      maxDepth: 2,
    })
  }, chatSession('skills'))
  const paths = result.map((file) => file.path)
  expect(paths).toContain('/root/.spindrel/skills/own/SKILL.md')
  // The user removed this preset, so a new sandbox doesn't get it either.
  expect(paths).not.toContain('/root/.spindrel/skills/idea-salon/SKILL.md')
})
