import { lookup } from 'node:dns'
import type { ClientRequest } from 'node:http'
import { request } from 'node:https'
import type { RequestOptions } from 'node:https'
import { isIP } from 'node:net'
import type { LookupFunction } from 'node:net'
import { isPublicModelAddress, validateCustomModelUrl } from './modelAddress'

/** The way to the model services that users add. */
export interface ModelNetwork {
  /** Fails with a text for the user when a service may not be at this address. */
  validateUrl(address: string): Promise<void>
  request(url: URL, options: RequestOptions): ClientRequest
}

const refusal = () => new Error('模型发现拒绝非公网地址')

/** Tests the very addresses that are then connected to: a name may lead elsewhere by now. */
const lookUpPublic: LookupFunction = (hostname, options, callback) =>
  lookup(hostname, { ...options, all: true }, (error, found) => {
    const [first] = found ?? []
    if (error || !first || !found.every(({ address }) => isPublicModelAddress(address)))
      return callback(refusal(), [])
    if (options.all) callback(null, found)
    else callback(null, first.address, first.family)
  })

/** Reaches public services over HTTPS, and nothing else. */
export const publicModelNetwork: ModelNetwork = {
  validateUrl: validateCustomModelUrl,
  request(url, options) {
    if (url.protocol !== 'https:') throw new Error('模型发现只支持 HTTPS')
    // For an address in figures nothing is looked up.
    const host = url.hostname.replace(/^\[|\]$/g, '')
    if (isIP(host) && !isPublicModelAddress(host)) throw refusal()
    return request(url, { ...options, lookup: lookUpPublic, agent: false })
  },
}

let network = publicModelNetwork

export const getModelNetwork = () => network

/** For tests, whose services are on this machine. */
export const setModelNetwork = (next: ModelNetwork) => void (network = next)
