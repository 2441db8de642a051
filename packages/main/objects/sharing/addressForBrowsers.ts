/**
 * Keeps browsers from taking folders named "." and ".." in a signed address for steps to other folders: beside an
 * encoded slash they are left alone. S3 reads the same key, and compares the signature with plain slashes.
 */
export function addressForBrowsers(url: string): string {
  const [path = '', query] = url.split('?');
  return `${path.replace(/(?<=\/\.\.?)\/|\/(?=\.\.?$)/g, '%2F')}?${query}`;
}
