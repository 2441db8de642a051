import dns from 'node:dns';

/**
 * Leads each name below `.localhost` to this computer, in the process that imports this: S3 Control has the account's number
 * before the host's name. The whole program gets it by `--import`.
 */
const { lookup } = dns;
dns.lookup = ((host: string, ...rest: unknown[]) =>
  Reflect.apply(lookup, dns, [host.endsWith('.localhost') ? 'localhost' : host, ...rest])) as typeof lookup;
