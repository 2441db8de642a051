export { validateFilePath } from './localPathPolicy.ts';
export { registerUploads } from './registerUploads.ts';
export type { UploadServices } from './uploadServices.ts';
export { Uploads } from './uploads.ts';
