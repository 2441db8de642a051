export { ActiveDownloads, destinationTaken } from './activeDownloads.ts';
export { findDownloadsFolder, placeOf } from './destination.ts';
export type { DownloadServices } from './downloadObject.ts';
export { registerDownloads } from './registerDownloads.ts';
export { type ConnectionServices, sessionConnection } from './sessionConnection.ts';
