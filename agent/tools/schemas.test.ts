import { expect, test } from 'vitest'
import {
  CLOUD_TOOLS,
  cloudSkillTool,
  commandTool,
  skillTool,
  subAgentTool,
  webSearchTool,
  withPlanMode,
} from '.'

const nothing = async (): Promise<never> => Promise.reject(new Error())
const command = { cwd: '.', env: {}, secrets: () => [], allow: nothing }
const tools = withPlanMode(
  [
    ...CLOUD_TOOLS,
    commandTool(command),
    skillTool([]),
    cloudSkillTool(''),
    subAgentTool(nothing),
    webSearchTool(nothing),
  ],
  false,
  nothing,
)

test.each(tools)('services that are strict about tools take $name', ({ properties, required }) => {
  // A tool without required arguments fails here, which is why even entering plan mode asks for a
  // reason.
  expect(required).not.toEqual([])
  expect(Object.keys(properties)).toEqual(expect.arrayContaining(required))
  // Both ways: an array must describe its items, and nothing else may have them.
  for (const { type, items } of Object.values(properties))
    expect(Boolean(items)).toBe(type === 'array')
})
