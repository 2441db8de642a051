export { ActiveDownloads, type StopReason } from './activeDownloads.ts';
export type { DownloadServices } from './downloadObject.ts';
export { downloadObjectResumable } from './downloadObjectResumable.ts';
export type { DownloadOptions, DownloadResult, DownloadTarget } from './downloadOptions.ts';
export { downloadSingleObject } from './downloadSingleObject.ts';
export { defaultFreeBytes } from './freeBytes.ts';
export { registerDownloads } from './registerDownloads.ts';
