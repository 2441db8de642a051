export { registerLocalObjectProxy } from './object-proxy/registerLocalObjectProxy.ts';
export { registerEditInPlace } from './sessions/registerEditInPlace.ts';
