/** A documentation page's address, short enough for a line of links. */
export function sourceLinkLabel(address: string): string {
  const url = URL.parse(address);
  if (!url) return address;
  const page = url.pathname.split('/').findLast(Boolean);
  return page ? `${url.host}/…/${page.replace(/\.(mdx?|html?|txt)$/i, '')}` : url.host;
}
