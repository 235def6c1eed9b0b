export { escapeHtmlEntities as escapeAttr } from '../../../../shared/text/htmlEntities'
