import { createSystemPrompts } from '../../experts/defaultSystemPrompt'

Object.assign(window, { QfApi: createSystemPrompts() })
