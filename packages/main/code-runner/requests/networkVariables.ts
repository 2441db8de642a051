import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { defaultTrustedCertificates, type NetworkOptions } from '../../connections/index.ts';

/** Where the program itself finds AWS, when its environment says so. */
const awsAddress = /^AWS_(ENDPOINT_URL(_|$)|USE_(FIPS|DUALSTACK)_ENDPOINT$)/;

/**
 * The variables that lead another program to AWS on the same way as this one. Certificates that the user has added are written
 * to the run's folder.
 */
export async function networkVariables(
  { proxyEnv, extraCa }: Pick<NetworkOptions, 'proxyEnv' | 'extraCa'> = {},
  env: NodeJS.ProcessEnv,
  folder: string,
): Promise<Record<string, string>> {
  const variables: Record<string, string> = {};
  for (const [name, value] of Object.entries(env))
    if (value && awsAddress.test(name)) variables[name] = value;
  // Without a word on proxies some programs take those of the system, which this one does not.
  Object.assign(variables, proxyEnv ?? { NO_PROXY: '*' });
  if (extraCa?.length) {
    const certificates = join(folder, 'certificates.pem');
    await writeFile(certificates, [...defaultTrustedCertificates(), ...extraCa].join('\n'));
    Object.assign(variables, { AWS_CA_BUNDLE: certificates, SSL_CERT_FILE: certificates });
  }
  return variables;
}
