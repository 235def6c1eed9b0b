export {
  escapeHtmlEntities as escapeStr,
  revertHtmlEntities as revertEscapeStr,
} from '../../../shared/text/htmlEntities'
