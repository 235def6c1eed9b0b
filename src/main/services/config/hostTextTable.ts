import type { HostLocale } from '../../../shared/hostServices'

/** Texts that the host itself shows: menu labels, sign-in errors, file errors. */
export const HOST_TEXTS: Record<string, Record<HostLocale, string>> = {
  'menu.app.about': { 'zh-CN': '关于 {app}', 'en-US': 'About {app}' },
  'menu.app.services': { 'zh-CN': '服务', 'en-US': 'Services' },
  'menu.app.hide': { 'zh-CN': '隐藏 {app}', 'en-US': 'Hide {app}' },
  'menu.app.hideOthers': { 'zh-CN': '隐藏其他', 'en-US': 'Hide Others' },
  'menu.app.unhide': { 'zh-CN': '全部显示', 'en-US': 'Show All' },
  'menu.app.quit': { 'zh-CN': '退出 {app}', 'en-US': 'Quit {app}' },
  'menu.edit.label': { 'zh-CN': '编辑', 'en-US': 'Edit' },
  'menu.edit.undo': { 'zh-CN': '撤销', 'en-US': 'Undo' },
  'menu.edit.redo': { 'zh-CN': '重做', 'en-US': 'Redo' },
  'menu.edit.cut': { 'zh-CN': '剪切', 'en-US': 'Cut' },
  'menu.edit.copy': { 'zh-CN': '复制', 'en-US': 'Copy' },
  'menu.edit.paste': { 'zh-CN': '粘贴', 'en-US': 'Paste' },
  'menu.edit.selectAll': { 'zh-CN': '全选', 'en-US': 'Select All' },
  'menu.view.label': { 'zh-CN': '查看', 'en-US': 'View' },
  'menu.view.reload': { 'zh-CN': '刷新', 'en-US': 'Reload' },
  'menu.view.forceReload': { 'zh-CN': '强制刷新', 'en-US': 'Force Reload' },
  'menu.view.devTools': { 'zh-CN': '开发者工具', 'en-US': 'Toggle Developer Tools' },
  'menu.view.resetZoom': { 'zh-CN': '重置缩放', 'en-US': 'Actual Size' },
  'menu.view.zoomIn': { 'zh-CN': '放大', 'en-US': 'Zoom In' },
  'menu.view.zoomOut': { 'zh-CN': '缩小', 'en-US': 'Zoom Out' },
  'menu.view.fullscreen': { 'zh-CN': '全屏', 'en-US': 'Toggle Full Screen' },
  'menu.window.label': { 'zh-CN': '窗口', 'en-US': 'Window' },
  'menu.window.minimize': { 'zh-CN': '最小化', 'en-US': 'Minimize' },
  'menu.window.zoom': { 'zh-CN': '缩放', 'en-US': 'Zoom' },
  'menu.window.front': { 'zh-CN': '前置全部窗口', 'en-US': 'Bring All to Front' },
  'menu.window.close': { 'zh-CN': '关闭', 'en-US': 'Close' },
  'menu.help.label': { 'zh-CN': '帮助', 'en-US': 'Help' },
  'menu.help.openLogs': { 'zh-CN': '打开日志目录', 'en-US': 'Open Logs Folder' },
  'drawing.tooComplex': {
    'zh-CN': '图形过于复杂，无法显示',
    'en-US': 'This drawing is too complex to show',
  },
  'link.notOpened': {
    'zh-CN': '系统无法打开链接，请自行访问 {url}',
    'en-US': 'The system could not open the link. Please visit {url} yourself.',
  },
  'auth.label.exchangeCredential': {
    'zh-CN': '换取登录凭证',
    'en-US': 'Exchanging the sign-in credential',
  },
  'auth.label.sendCode': { 'zh-CN': '发送验证码', 'en-US': 'Sending the verification code' },
  'auth.label.phoneLogin': { 'zh-CN': '手机号登录', 'en-US': 'Phone number sign-in' },
  'auth.label.selectIdentity': { 'zh-CN': '选择身份', 'en-US': 'Selecting an identity' },
  'auth.failedWithStatus': {
    'zh-CN': '{label}失败（{status}）',
    'en-US': '{label} failed ({status})',
  },
  'auth.failedRedirectMissing': {
    'zh-CN': '{label}失败：服务端未返回重定向地址',
    'en-US': '{label} failed: the server returned no redirect URL',
  },
  'auth.failedRedirectInvalid': {
    'zh-CN': '{label}失败：重定向地址格式错误',
    'en-US': '{label} failed: the redirect URL is malformed',
  },
  'auth.failedStateMismatch': {
    'zh-CN': '{label}失败：state 校验不通过，请重试',
    'en-US': '{label} failed: state validation did not pass. Please try again.',
  },
  'auth.failedRedirectNoCode': {
    'zh-CN': '{label}失败：重定向地址缺少 code 参数',
    'en-US': '{label} failed: the redirect URL has no code parameter',
  },
  'auth.failedWithDesc': { 'zh-CN': '{label}失败：{desc}', 'en-US': '{label} failed: {desc}' },
  'auth.missingClientId': {
    'zh-CN': '未配置 CRV 桌面端 appid（config.json 缺少 crvDesktopClientId），无法登录',
    'en-US':
      'The CRV desktop appid is not configured (crvDesktopClientId is missing in config.json), so sign-in is unavailable',
  },
  'file.illegalPath': {
    'zh-CN': '非法路径：仅允许读取 plans 目录',
    'en-US': 'Invalid path: only files under the plans directory can be read',
  },
  'file.notFound': { 'zh-CN': '文件不存在', 'en-US': 'The file does not exist' },
  'file.previewDirNotSupported': {
    'zh-CN': '不支持预览目录',
    'en-US': 'Previewing a directory is not supported',
  },
  'file.tooLarge': { 'zh-CN': '文件过大（>5MB）', 'en-US': 'The file is too large (>5MB)' },
  'file.readFailed': { 'zh-CN': '读取失败', 'en-US': 'Failed to read the file' },
}
