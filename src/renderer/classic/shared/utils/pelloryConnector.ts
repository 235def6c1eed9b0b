import { pelloryConnector } from '../../pellory/pelloryConnector'

Object.assign(window, { PelloryConnector: pelloryConnector })
