export { FileManagerLink } from './FileManagerLink.tsx';
export { NativeDrivesHost } from './NativeDrivesHost.tsx';
