/** Every export becomes a constant that the page's other classic scripts see. */
export {
  GuestAction,
  HostAction,
  SOURCE_GUEST as BRIDGE_SOURCE_GUEST,
  SOURCE_HOST as BRIDGE_SOURCE_HOST,
} from '../../../../shared/courseBridge'
