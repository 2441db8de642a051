export { registerNativeDrives } from './registerNativeDrives.ts';
