import dns from 'node:dns';

/**
 * Leads each name below `.localhost` to this computer, in the process that imports this: S3 Control has the account's number
 * before the host's name.
 */
const { lookup } = dns;
dns.lookup = ((host: string, ...rest: unknown[]) =>
  Reflect.apply(lookup, dns, [host.endsWith('.localhost') ? '127.0.0.1' : host, ...rest])) as typeof lookup;
