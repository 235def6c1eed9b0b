/*
 * Names a widget's file by a slug of its title and a hash of its code, so changed code gets
 * another path.
 */
import type { WidgetPayload } from '../../chatTurn'
import { hashContent } from '../../../../shared/hashContent'

const WIDGET_ARTIFACT_DIR = 'widgets'

/**
 * A title without usable characters becomes "widget".
 */
const slugifyWidgetTitle = (title: string): string =>
  title
    .trim()
    .replace(/[^\w\u4e00-\u9fff]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, 40) || 'widget'

/** The same widget always gets the same file. */
export const buildWidgetArtifactPath = ({ title, widgetCode }: WidgetPayload): string =>
  `${WIDGET_ARTIFACT_DIR}/${slugifyWidgetTitle(title)}-${hashContent(widgetCode)}.html`
