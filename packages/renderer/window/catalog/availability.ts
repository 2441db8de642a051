const fileManagerDrives = ['transfer-native-drive', 'transfer-native-drives'];

/** Whether this computer can have the feature: drives need the Finder or the Explorer. */
export function isCatalogEntryAvailable(id: string): boolean {
  return !fileManagerDrives.includes(id) || /Mac|Win/.test(`${navigator.platform} ${navigator.userAgent}`);
}
