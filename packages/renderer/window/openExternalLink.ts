/** Opens the address in the system's browser or mail program, when it is one that may leave the program. */
export function openExternalLink(address: string): void {
  api.openExternalLink(address).catch(() => {});
}
