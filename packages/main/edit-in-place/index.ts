export { registerLocalObjectProxy } from './object-proxy/registerLocalObjectProxy.ts';
