import type { NativeDriveStatus } from '@corvane/bridge/native-drive/requests.ts';

type FileManager = NonNullable<NativeDriveStatus['label']>;

/** The file manager that can show drives on this computer; nothing where there is none. */
export function nativeFileManagerName(): FileManager | null {
  const system = `${navigator.platform} ${navigator.userAgent}`;
  if (/Mac/.test(system)) return 'Finder';
  return /Win/.test(system) ? 'Explorer' : null;
}
