export { NativeDrivesHost } from './NativeDrivesHost.tsx';
