export { VirtualDriveSetupHost } from './setup/VirtualDriveSetupHost.tsx';
