import { notAvailableYet } from '../../experts/notAvailableYet'

Object.assign(window, {
  QfApi: notAvailableYet('QfApi', 'getDefaultSystemPrompt', 'clearDefaultSystemPromptCache'),
})
