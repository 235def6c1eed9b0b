export type * from './bridges'
export type * from './calls'
export type * from './events'
export type * from './streams'
