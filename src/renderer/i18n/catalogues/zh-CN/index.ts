import common from './common.json'
import home from './home.json'
import inspiration from './inspiration.json'
import login from './login.json'
import settings from './settings.json'
import sidebar from './sidebar.json'
import chat from './chat.json'
import canvas from './canvas.json'
import experts from './experts.json'
import skills from './skills.json'
import events from './events.json'
import taskSpace from './taskSpace.json'

export const zhCN = {
  common,
  home,
  inspiration,
  login,
  settings,
  sidebar,
  chat,
  canvas,
  experts,
  skills,
  events,
  taskSpace,
}
