/*
 * Checks the import rule as a plain function, without running a linter. Each row holds a title,
 * the importing file, what it imports and a piece of the expected refusal, or undefined where the
 * import is allowed. The files needn't exist, because the rule looks at paths alone. The rows use
 * the real tables of rooms and areas, so moving an area there can change the answers here.
 */
import { expect, test } from 'vitest'
import { refusal } from './rooms.js'

const PAGE = 'src/renderer'
const HOST = 'src/main/services'

// The host's "tasks" may import "auth" although both stand in one row of the table: the place
// within the row counts too.
test.each([
  ['a lower room', 'src/main/main.ts', '../shared/taskType', undefined],
  [
    'a higher room',
    'src/shared/taskType.ts',
    '../main/main',
    'src/shared must not import from src/main',
  ],
  ['a package', `${PAGE}/chat/x.ts`, 'vue', undefined],
  ['the own area', `${PAGE}/chat/files/x.ts`, '../ChatPage.vue', undefined],
  ['a lower area', `${PAGE}/chat/x.ts`, '../tasks/useTaskStore', undefined],
  ['a higher area', `${PAGE}/tasks/x.ts`, '../chat/useQuestion', 'must not import from "chat"'],
  ['a higher area from a component', `${PAGE}/ui/X.vue`, '../i18n', 'must not import from "i18n"'],
  ['an unknown area', `${PAGE}/chat/x.ts`, '../nowhere/x', 'missing in the order'],
  ['any area from one that stands alone', `${PAGE}/splash/x.ts`, '../ui/x', 'stands alone'],
  ["another area's component", `${PAGE}/chat/x.ts`, '../ui/TextField.vue', 'index.ts of "ui"'],
  [
    "another area's component from the frame",
    `${PAGE}/app/x.ts`,
    '../home/HomePage.vue',
    undefined,
  ],
  ['a lower area of the host', `${HOST}/tasks/x.ts`, '../auth/signedIn', undefined],
  ['a higher one', `${HOST}/auth/x.test.ts`, '../tasks/x', 'must not import from "tasks"'],
  ["the host's start-up", `${HOST}/auth/x.ts`, '../../app/x', 'must not import from "app"'],
  ['all areas by it', 'src/main/app/x.ts', '../services/log/hostLog', undefined],
  ['the start of the page', `${PAGE}/main.ts`, './app/bootstrap', undefined],
])('an import of %s', (_, file, specifier, reason) => {
  const answer = refusal(file, specifier)
  // A piece of the message is enough for a refusal, but an allowed import must give exactly
  // undefined.
  if (reason) expect(answer).toContain(reason)
  else expect(answer).toBeUndefined()
})
