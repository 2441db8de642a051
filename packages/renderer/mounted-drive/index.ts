export { ExternalProtocolHost } from './servers/ExternalProtocolHost.tsx';
export { VirtualDriveSetupHost } from './setup/VirtualDriveSetupHost.tsx';
