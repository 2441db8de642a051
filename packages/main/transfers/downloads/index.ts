export { ActiveDownloads } from './activeDownloads.ts';
export type { DownloadServices } from './downloadObject.ts';
export { registerDownloads } from './registerDownloads.ts';
