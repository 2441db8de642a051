export { registerVault } from './registerVault.ts';
