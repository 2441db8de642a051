/*
 * Fetches over real TLS connections, with the settings coming from NetworkSettings as in the
 * program. One server has a certificate from a company's authority and is reached through a proxy;
 * the other has signed its own and must be refused.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';
import { makeCertificate } from '../../../../test/support/certificates.ts';
import { startConnectProxy } from '../../../../test/support/connectProxy.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { startTlsServer } from '../../../../test/support/tlsServers.ts';
import { NetworkSettings } from '../../connections/index.ts';
import { storesIn } from '../../testing/testStores.ts';
import { fetchUrlStream } from './fetchUrlStream.ts';
import { explainConnectionFailure } from './sourceFailure.ts';

it('goes by the user’s proxy and certificates, but never takes a self-signed one', async () => {
  const folder = temporaryFolder();
  const company = makeCertificate({ name: 'Company CA', ca: true });
  const AWS_CA_BUNDLE = join(folder, 'company.pem');
  writeFileSync(AWS_CA_BUNDLE, company.cert);
  // Both certificates carry both names, so a wrong host name cannot be the reason for a refusal.
  const hosts = ['source', 'localhost'];
  await using proxy = await startConnectProxy();
  await using signed = await startTlsServer(makeCertificate({ name: 'signed', hosts, issuer: company }));
  await using selfSigned = await startTlsServer(makeCertificate({ name: 'self-signed', hosts }));
  const network = new NetworkSettings(storesIn(folder), { AWS_CA_BUNDLE, HTTPS_PROXY: proxy.url });
  // Self-signed certificates are for the user's own storage alone.
  const endpoint = `https://localhost:${selfSigned.port}`;
  // The permission is for the very origin that is fetched below. It must not help there, as
  // sourceAgent takes only the proxy and extra certificates from the settings.
  network.setEndpointTlsSettings({ endpoint, allowSelfSigned: true, acknowledgeInsecure: true });

  const { signal } = new AbortController();
  const { body } = await fetchUrlStream(`https://source:${signed.port}`, { network, signal });
  expect(await text(body)).toBe('ok');
  expect(proxy.tunnels).toEqual([`source:${signed.port}`]);
  // Had the fetch succeeded, the answer would have no such message and the check would fail.
  expect(await fetchUrlStream(endpoint, { network, signal }).catch(explainConnectionFailure)).toMatchObject({
    message:
      'The certificate of the source server is not trusted (DEPTH_ZERO_SELF_SIGNED_CERT). Check the URL.',
  });
  // The agent is destroyed when its request closes. Sockets take a moment to end, hence the poll.
  await expect.poll(() => [proxy.connections, signed.connections]).toEqual([0, 0]);
});
