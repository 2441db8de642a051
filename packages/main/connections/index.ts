export { registerConnections } from './registerConnections.ts';
export { emptySession, type Session } from './session.ts';
export { createSessionLogout } from './sessionLogout.ts';
export { SessionOperationBarrier } from './sessionOperationBarrier.ts';
export { hardenDefaultTrustStore } from './trustStoreHardening.ts';
