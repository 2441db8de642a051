/** Stands for what is left out. No address has this character. */
const leftOut = '…';

/**
 * An address as it may be stored and shown: without a user name, a password, a query and a fragment, any of which may be
 * the key to the file. Where something was left out it says so, and then it is never fetched.
 */
export function shownAddress(address: string): string {
  const url = URL.parse(address);
  if (!url || !isWebAddress(url.href)) return address;
  const user = url.username || url.password ? `${leftOut}@` : '';
  const query = url.search ? `?${leftOut}` : '';
  return `${url.protocol}//${user}${url.host}${url.pathname}${query}`;
}

/** Whether this is an address of the web, whole or shortened. */
export function isWebAddress(text = ''): boolean {
  return /^https?:\/\//i.test(text);
}

/** Whether something of the address was left out. */
export function isShortened(address: string): boolean {
  return isWebAddress(address) && address.includes(leftOut);
}
