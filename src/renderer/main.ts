import './ui/styles'
import './ui/iconFont'
import './i18n'
import { bootstrap } from './app/bootstrap'

void bootstrap()
