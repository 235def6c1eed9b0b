import { element, symbol } from '../../../ui/element'
import { displayFileName } from '../../opening/paths'
import { drawPreview } from '../frame/header'
import { notice, renderPreviewError } from '../frame/states'

const CONTROLS = {
  controls: '',
  controlslist: 'nodownload noplaybackrate noremoteplayback',
  preload: 'metadata',
}

/** The browser leaves out pictures that it can't decode, and plays on. */
const SOUND_ALONE = '该视频没有可在应用内显示的画面，这里只播放声音，可用对应程序打开。'

function logFailure(player: HTMLMediaElement): void {
  const { code, message } = player.error ?? {}
  console.warn('[taskSpace] media failed:', code, message, player.src)
}

function renderPreviewVideoError(container: Element, path: string, source: string, text: string) {
  const retry = element(
    'button',
    'ui-button ui-button--primary',
    { type: 'button' },
    symbol('refresh'),
    '重试',
  )
  retry.addEventListener('click', () => renderPreviewVideo(container, path, source))
  drawPreview(container, path, [notice('error', text, 'is-error', retry)])
}

/** A film that breaks off can be tried again from its start. */
export function renderPreviewVideo(container: Element, path: string, source: string): void {
  const player = element(
    'video',
    'task-space__preview-video',
    { ...CONTROLS, disablepictureinpicture: '', src: source },
    '您的浏览器不支持视频播放',
  )
  player.addEventListener('error', () => {
    if (!player.isConnected) return
    logFailure(player)
    const isCut = player.error?.code === MediaError.MEDIA_ERR_NETWORK
    const text = isCut ? '视频播放中断，请重试' : '视频加载失败或文件已失效'
    renderPreviewVideoError(container, path, source, text)
  })
  const body = element('div', 'task-space__preview-body is-media', {}, player)
  player.addEventListener('loadedmetadata', () => {
    if (player.videoWidth === 0)
      body.append(element('p', 'task-space__binary-hint', {}, SOUND_ALONE))
  })
  drawPreview(container, path, [body])
}

export function renderPreviewAudio(container: Element, path: string, source: string): void {
  const player = element('audio', '', { ...CONTROLS, src: source }, '您的浏览器不支持音频播放')
  player.addEventListener('error', () => {
    if (!player.isConnected) return
    logFailure(player)
    renderPreviewError(container, path, '音频加载失败或文件已失效')
  })
  const name = element('p', 'task-space__audio-name', {}, displayFileName(path))
  const card = element('div', 'task-space__preview-audio', {}, symbol('audio_file'), name, player)
  drawPreview(container, path, [element('div', 'task-space__preview-body is-media', {}, card)])
}
