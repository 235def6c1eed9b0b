/**
 * Keeps the practice agent's sentences in Chinese and English, and picks one set by the characters
 * of the question. Both sets have to offer the same keys with the same parameters, because callers
 * use whichever they are given without asking for its language.
 */
const TEXTS = {
  zh: {
    // Ends in a blank line, as `skill`, `expert` and `noPersona` do, because more of the answer
    // follows.
    given: (list: string) => `收到的附件：\n\n${list}\n\n`,
    // One list item without a line break; the caller joins the items before they go into `given`.
    picture: (name: string, size: string) => `- ${name}：图片，${size}`,
    file: (name: string, size: string, path: string) => `- ${name}：${size}，已放到 ${path}`,
    unreadable: (name: string, reason: string) => `- ${name}：读不到（${reason}）`,
    listed: (files: string) => `工作区里的文件：\n\n\`\`\`\n${files}\n\`\`\``,
    read: (path: string, text: string) => `${path} 的内容：\n\n\`\`\`\n${text}\n\`\`\``,
    written: (path: string) => `已写好 ${path}。`,
    onlyWords: '没有接入语言模型，所以文件里只有你的原话。',
    skill: (name: string) => `按照技能「${name}」的说明来做。\n\n`,
    // Begins with a blank line instead, being appended to the intro.
    skills: (names: string[]) => `\n\n我手上的技能：${names.join('、')}`,
    failed: (reason: string) => `没有成功：${reason}`,
    expert: (name: string, persona: string) => `我是${name}。我拿到的人格是：\n\n> ${persona}\n\n`,
    noPersona: '专家的资料还没有送到，先按简介来回答。\n\n',
    intro: `我是内置的练习助手：没有接入语言模型，只会做简单的文件工作。\n\n可以这样试试：\n\n- 「新建 brief.md 内容：为图书馆设计一张海报」\n- 「读取 brief.md」\n- 「列出文件」`,
    realModel: {
      settings: '在设置页添加模型服务后，这里会由真正的模型来回答。设置页从左下角的用户菜单打开。',
      environment:
        '设置 `AGENT_MODEL_URL`、`AGENT_MODEL_KEY` 和 `AGENT_MODEL` 后，这里会由真正的模型来回答。',
    },
  },
  en: {
    given: (list: string) => `You attached:\n\n${list}\n\n`,
    picture: (name: string, size: string) => `- ${name}: a picture, ${size}`,
    file: (name: string, size: string, path: string) => `- ${name}: ${size}, put into ${path}`,
    unreadable: (name: string, reason: string) => `- ${name}: can't be read (${reason})`,
    listed: (files: string) => `Files in the workspace:\n\n\`\`\`\n${files}\n\`\`\``,
    read: (path: string, text: string) => `${path} reads:\n\n\`\`\`\n${text}\n\`\`\``,
    // `onlyWords` and `realModel` may follow on the same line, which is why the English
    // `onlyWords` has a space at either end.
    written: (path: string) => `I've written ${path}.`,
    onlyWords: ' No language model is connected, so it holds only your own words. ',
    skill: (name: string) => `Following the skill "${name}".\n\n`,
    skills: (names: string[]) => `\n\nMy skills: ${names.join(', ')}`,
    failed: (reason: string) => `That did not work: ${reason}`,
    expert: (name: string, persona: string) => `I am ${name}. My persona:\n\n> ${persona}\n\n`,
    noPersona: 'The expert’s package has not arrived yet, so I’m going by the short profile.\n\n',
    intro: `I am the built-in practice agent: no language model is connected, so I can only do simple file work.\n\nTry one of these:\n\n- "Create brief.md with a poster for the library"\n- "Read brief.md"\n- "List the files"`,
    realModel: {
      settings:
        'Once you add a model service on the settings page, a real model answers here. The user menu at the bottom left opens that page.',
      environment:
        'Once `AGENT_MODEL_URL`, `AGENT_MODEL_KEY` and `AGENT_MODEL` are set, a real model answers here.',
    },
  },
}

/**
 * A union, so a sentence that one language lacks is a type error wherever it is used.
 */
export type Texts = (typeof TEXTS)['zh' | 'en']

/** Where whoever talks to the practice agent names a real model. */
export type ModelPlace = keyof Texts['realModel']

/** In the language in which the agent was asked. */
export function textsFor(question: string): Texts {
  // English takes a Latin letter and no Chinese character: `Read brief.md` is English, `读取
  // brief.md` is Chinese, and `123` or an empty question falls to Chinese.
  const isEnglish = /[a-z]/i.test(question) && !/[\u4e00-\u9fff]/.test(question)
  return isEnglish ? TEXTS.en : TEXTS.zh
}
