/** Tests know the Chinese texts, which a program in an English system doesn't show. */
process.env.LANG = 'zh_CN.UTF-8'
// Newer versions of Node.js have a navigator too, which speaks the system's language.
if (!('document' in globalThis)) Reflect.deleteProperty(globalThis, 'navigator')
