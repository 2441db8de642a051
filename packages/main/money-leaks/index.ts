export { registerMoneyLeaksIPCHandlers } from './registerMoneyLeaks.ts';
