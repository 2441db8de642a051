export { registerPermissions } from './registerPermissions.ts';
