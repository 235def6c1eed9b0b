// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import type { SkillImportResult } from '../../../shared/hostServices'
import { i18n } from '../../i18n'
import { chosenPath } from './chosenPath'
import { describeImportFailure } from './describeImportFailure'

// The texts expected below are English.
beforeEach(() => void (i18n.global.locale.value = 'en-US'))

// Each row has the path that the host gives and the file's place in the chosen folder. For
// 'my-skill/docs/a.md' the depth is 2, so '/docs' and '/a.md' are cut off.
test.each([
  ['a folder, by a file deep in it', '/home/ann/my-skill/docs/a.md', 'my-skill/docs/a.md'],
  ['a folder on Windows', 'C:\\ann\\my-skill\\a.md', 'my-skill/a.md'],
  ['a zip', '/home/ann/my-skill.zip', ''],
  ['something without a path', '', 'my-skill/a.md'],
])('the path of %s', (_what, path, webkitRelativePath) => {
  Object.assign(window, { api: { getFilePathForFile: () => path } })
  const chosen = chosenPath({ webkitRelativePath } as File)
  // Cuts only behind a separator that follows my-skill, so the zip and the empty path are expected
  // back unchanged.
  expect(chosen).toBe(path.replace(/(my-skill)[\\/].*/, '$1'))
})

// The code install_exception has no text of its own, so these rows reach the description of the
// raw error.
test.each<[Partial<SkillImportResult>, string]>([
  [{ error_code: 'unsupported_format', error: '只支持' }, 'Only a folder or a .zip'],
  [{ error_code: 'install_exception', error: 'ENOSPC: no space left' }, 'disk is full'],
  [{ error_code: 'install_exception', error: 'odd' }, 'odd'],
  [{}, 'Import failed'],
])('an import that fails with %j', (failure, text) => {
  expect(describeImportFailure({ success: false, ...failure })).toContain(text)
})
