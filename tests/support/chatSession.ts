/** What the page asks for when a task of its own starts a cloud conversation. */
export const chatSession = (sessionKey: string, scene = 'chat') => ({
  sessionKey,
  featureType: scene,
  scene,
  conversationScene: 'Corvale',
  systemPrompt: '',
  expertList: [],
  selectedModel: '',
  taskType: 'cloud',
})
