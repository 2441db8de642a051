/** DNS names that belong to AWS, with everything below them. */
const awsOwnedHostSuffixes = [
  // The service domains of the partitions: commercial, China, European sovereign, and four isolated ones.
  'amazonaws.com',
  'amazonaws.com.cn',
  'amazonaws.eu',
  'c2s.ic.gov',
  'sc2s.sgov.gov',
  'cloud.adc-e.uk',
  'csp.hci.ic.gov',
  // Service APIs, hosts of customers' services, and those for developers.
  'aws',
  'api.aws',
  'on.aws',
  'aws.dev',
  // The portals of IAM Identity Center.
  'awsapps.com',
  'amazon.com',
  'amazontrust.com',
];

/** The host in lower case, without the brackets of an IPv6 address and the dot that a full name may end with. */
export function normalizeHost(host: unknown): string {
  return String(host ?? '')
    .trim()
    .toLowerCase()
    .replace(/^\[([^\]]*)\].*$/s, '$1')
    .replace(/\.+$/, '');
}

export function isAwsOwnedHost(host: unknown): boolean {
  const name = normalizeHost(host);
  return awsOwnedHostSuffixes.some((suffix) => isAtOrBelow(name, suffix));
}

/** Whether a host is the one that settings were made for, or below it, as the hosts of buckets are. */
export function hostInScope(host: unknown, scopeHost: unknown): boolean {
  const name = normalizeHost(host);
  const scope = normalizeHost(scopeHost);
  if (!name || !scope) return false;
  const isAddress = /^[\d.]+$|:/.test(scope);
  return isAddress ? name === scope : isAtOrBelow(name, scope);
}

function isAtOrBelow(name: string, domain: string): boolean {
  return name === domain || name.endsWith(`.${domain}`);
}
