import { expertApi } from '../../experts/expertApi'

Object.assign(window, { ExpertApi: expertApi })
