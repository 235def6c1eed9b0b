import { openPlainDialog } from '../feedback/plainDialog'
import { escapeHtml } from '../text/html'
import type { ExpertSkillSyncDetail } from './skillItem'

const LEAVE_MS = 200

const HTML = `<section class="ui-dialog" role="dialog" aria-modal="true" aria-labelledby="skill-prepare-title" tabindex="-1">
  <header class="ui-dialog__header">
    <span class="material-symbols-rounded" aria-hidden="true">sync</span>
    <h2 id="skill-prepare-title" class="ui-dialog__title">准备蒸馏环境</h2>
  </header>
  <div class="ui-dialog__body skill-prepare">
    <div class="skill-prepare__about">正在检查并安装所需技能，请稍候…</div>
    <progress max="100" value="0" aria-labelledby="skill-prepare-title"></progress>
    <div role="status">检查中…</div>
  </div>
  <footer class="ui-dialog__actions" hidden></footer>
</section>`

const DONE = {
  skip: ['check', '已是最新'],
  update: ['check_circle', '已更新'],
  install: ['check_circle', '已安装'],
} as const

function renderDetail({ slug, action, success, error }: ExpertSkillSyncDetail): string {
  const [icon, label] = success ? DONE[action] : ['error', error || '失败']
  return `<li><span class="material-symbols-rounded" aria-hidden="true">${icon}</span>
    <span>${escapeHtml(slug)}</span><span>${escapeHtml(label)}</span></li>`
}

export interface PreparationButton {
  action: 'confirm' | 'cancel'
  label: string
}

const renderButton = ({ action, label }: PreparationButton) =>
  `<button type="button" class="ui-button${action === 'confirm' ? ' ui-button--primary' : ''}" data-action="${action}">${label}</button>`

/** The dialog in front of a preparation; it answers whether the user wants to go on. */
export function openPreparationView() {
  const { layer, answer } = openPlainDialog({
    html: HTML,
    leaveMs: LEAVE_MS,
    answerToAction: (action) => action === 'confirm',
    answerToKey: ({ key }) => (key === 'Escape' ? false : undefined),
  })
  const part = <T extends HTMLElement>(selector: string) => layer.querySelector<T>(selector)!
  part('.ui-dialog').focus()

  return {
    isConfirmed: answer,
    show(progress: number, status?: string): void {
      part<HTMLProgressElement>('progress').value = progress
      if (status) part('[role=status]').textContent = status
    },
    list(details: ExpertSkillSyncDetail[]): void {
      part('.skill-prepare__about').innerHTML = `<ul>${details.map(renderDetail).join('')}</ul>`
    },
    offer(...buttons: PreparationButton[]): void {
      const actions = part('.ui-dialog__actions')
      actions.innerHTML = buttons.map(renderButton).join('')
      actions.hidden = false
      if (!layer.inert) actions.querySelector<HTMLElement>('button:last-child')!.focus()
    },
  }
}

export type PreparationView = ReturnType<typeof openPreparationView>
