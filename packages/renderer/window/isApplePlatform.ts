/** Whether shortcuts have the Command key here, as on a Mac. */
export function isApplePlatform(): boolean {
  return /Mac|iPhone|iPad/.test(`${navigator.platform} ${navigator.userAgent}`);
}
