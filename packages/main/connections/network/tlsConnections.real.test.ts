/*
 * Runs the AWS SDK's S3 client and plain HTTPS requests against local TLS servers, directly or
 * through a CONNECT proxy, to see which certificates are accepted under which settings. One local
 * AWS holds the bucket for the whole run, and the storage servers pass requests on to it; the
 * proxy and the settings folder are new for each test. A test sets what is trusted, builds a
 * client from the resulting network configuration and compares the outcome, often a bucket name or
 * an error text. The counters of the servers and the proxy then show whether anything was sent too
 * early or left open.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import https from 'node:https';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListBucketsCommand,
  PutObjectCommand,
  S3Client,
  type S3ClientConfig,
} from '@aws-sdk/client-s3';
import type { Shell } from '@corvane/shell';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../../../../test/aws/index.ts';
import { type Certificate, makeCertificate } from '../../../../test/support/certificates.ts';
import { type ConnectProxy, startConnectProxy } from '../../../../test/support/connectProxy.ts';
import { passOnTo, startTlsServer, type TlsServer } from '../../../../test/support/tlsServers.ts';
import type { NetworkOptions } from './networkOptions.ts';
import { NetworkSettings } from './networkSettings.ts';
import { createAgents } from './requestHandler.ts';

/**
 * A server's certificate has to name the host that the client asked for, not where the proxy
 * leads. 'photos.storage' is the host that results when the bucket 'photos' is addressed as a
 * subdomain of 'storage'.
 */
const hosts = ['localhost', 'storage', 'photos.storage', 's3.us-east-1.amazonaws.com'];
const company = makeCertificate({ name: 'Company CA', ca: true });
const past = { validFrom: -9, validUntil: -2 };
const future = { validFrom: 2 };
const certificates = {
  'a private CA’s': makeCertificate({ name: 'server', hosts, issuer: company }),
  'a private CA’s expired': makeCertificate({ name: 'server', hosts, issuer: company, ...past }),
  'a private CA’s future': makeCertificate({ name: 'server', hosts, issuer: company, ...future }),
  'a private CA’s other': makeCertificate({ name: 'server', hosts: ['other.test'], issuer: company }),
  'a self-signed': makeCertificate({ name: 'server', hosts }),
  'a self-signed expired': makeCertificate({ name: 'server', hosts, ...past }),
  'a self-signed future': makeCertificate({ name: 'server', hosts, ...future }),
  'a self-signed other': makeCertificate({ name: 'server', hosts: ['other.test'] }),
};
const trusted = certificates['a private CA’s'];

let aws: LocalAws;
let proxy: ConnectProxy;
let folder: string;
let caBundlePath: string;

beforeAll(async () => {
  aws = await startLocalAws();
  // This one bucket is why a listing that succeeds reads 'photos' throughout these tests.
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
afterAll(() => aws.stop());
// A new proxy starts with no tunnels on record, which the exact comparisons of `proxy.tunnels`
// need. The new folder keeps settings saved by one test out of the next.
beforeEach(async () => {
  proxy = await startConnectProxy();
  folder = mkdtempSync(join(tmpdir(), 'tls-connections-'));
  caBundlePath = join(folder, 'company.pem');
  writeFileSync(caBundlePath, company.cert);
});
afterEach(async () => {
  await proxy[Symbol.asyncDispose]();
  rmSync(folder, { recursive: true });
});

function openSettings(env: NodeJS.ProcessEnv = {}): NetworkSettings {
  // The settings are kept in the folder of the running test, so this must be called after
  // `beforeEach` has made it.
  const settings: Shell['settings'] = (name, defaults = {}) => openSettingsStore(folder, name, { defaults });
  // `env` is spread last, so a test's own variables win over those of the local AWS.
  return new NetworkSettings({ settings }, { ...aws.env, ...env });
}

/** A storage server with that certificate, which has what the local AWS has. */
function startStorage(certificate: Certificate = trusted): Promise<TlsServer> {
  return startTlsServer(certificate, passOnTo(aws.endpoint));
}

function connect(endpoint: string, options: S3ClientConfig): S3Client {
  const { region, credentials } = aws;
  // With a single attempt, a refused connection is not tried again, so one listing means at most
  // one tunnel. `options` comes last so that a test can replace these values, as the one for large
  // objects does with `forcePathStyle`.
  return new S3Client({ endpoint, region, credentials, forcePathStyle: true, maxAttempts: 1, ...options });
}

/** The names of the buckets, or the failure that the client reports. */
async function listBuckets(client: S3Client): Promise<string> {
  // Failures become text as well, so one table can hold both kinds of outcome: 'photos' for
  // success, or 'CODE: message' to match against a pattern.
  try {
    const { Buckets = [] } = await client.send(new ListBucketsCommand());
    return Buckets.map(({ Name }) => Name).join();
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    return `${code}: ${message}`;
  }
}

const unknownIssuer = /^UNABLE_TO_VERIFY_LEAF_SIGNATURE: unable to verify the first certificate/;
const selfSigned = /^DEPTH_ZERO_SELF_SIGNED_CERT: self-signed certificate/;
/**
 * This fits both ways to the same refusal: the TLS library's own check when the CA is trusted, and
 * the later call of `tls.checkServerIdentity` when self-signed certificates are allowed.
 */
const otherName = /^ERR_TLS_CERT_ALTNAME_INVALID: .* does not match certificate's altnames/;
const expired = /^CERT_HAS_EXPIRED: certificate has expired$/;
const notYetValid = /^CERT_NOT_YET_VALID: certificate is not yet valid$/;
/**
 * The code shows up twice: `listBuckets` puts the error's `code` in front, and the message from
 * `insecureVerificationError` repeats it in brackets.
 */
const notTolerated = (code: string) =>
  `${code}: TLS certificate rejected (${code}). “Allow self-signed” only tolerates an untrusted issuer.`;

// The proxy is set for both routes, but 'localhost' is expected to bypass it. The two routes
// matter because the agent judges a direct socket on `secureConnect`, and a tunnelled one in the
// callback of `createConnection`.
describe.each([
  ['directly', 'localhost'],
  ['through a proxy', 'storage'],
])('connecting %s', (route, host) => {
  // The TLS library compares the host name only once the chain is accepted. A wrong name therefore
  // shows as an unknown issuer at first, and as a wrong name when the CA is trusted or the issuer
  // is forgiven.
  it.each([
    // The certificate, then what comes of it with nothing set, with the CA bundle, and with self-signed allowed.
    ['a private CA’s', unknownIssuer, 'photos', 'photos'],
    ['a private CA’s expired', expired, expired, notTolerated('CERT_HAS_EXPIRED')],
    ['a private CA’s future', notYetValid, notYetValid, notTolerated('CERT_NOT_YET_VALID')],
    ['a private CA’s other', unknownIssuer, otherName, otherName],
    ['a self-signed', selfSigned, selfSigned, 'photos'],
    ['a self-signed expired', expired, expired, notTolerated('CERT_HAS_EXPIRED')],
    ['a self-signed future', notYetValid, notYetValid, notTolerated('CERT_NOT_YET_VALID')],
    ['a self-signed other', selfSigned, selfSigned, otherName],
  ] as const)('to a server with %s certificate', async (name, ...outcomes) => {
    await using storage = await startStorage(certificates[name]);
    const endpoint = `https://${host}:${storage.port}`;
    const network = openSettings({ HTTPS_PROXY: proxy.url });
    // The order must match the three outcomes in the table, since both are read with the same
    // index.
    const settings = [{}, { caBundlePath }, { allowSelfSigned: true, acknowledgeInsecure: true }];
    for (const [index, outcome] of outcomes.entries()) {
      network.setEndpointTlsSettings({ endpoint, ...settings[index] });
      const client = connect(endpoint, network.awsClientNetworkConfig({ endpoint }));
      const result = await listBuckets(client);
      if (typeof outcome === 'string') expect(result).toBe(outcome);
      else expect(result).toMatch(outcome);
      // Closes the connections that were kept for reuse; otherwise the next round would leave them
      // behind and the count of open connections below would not reach zero.
      client.destroy();
    }
    // A server that was refused has seen nothing of the request, and no connection stays.
    expect(storage.requests).toBe(outcomes.filter((outcome) => outcome === 'photos').length);
    // A tunnel is opened before the server shows its certificate, so refused rounds count too. For
    // 'a private CA’s' through the proxy, the three rounds make three tunnels but only two
    // requests.
    expect(proxy.tunnels).toEqual(route === 'directly' ? [] : Array(3).fill(`${host}:${storage.port}`));
    // Polled because the other ends notice a closed socket a little later.
    await expect.poll(() => [storage.connections, proxy.connections]).toEqual([0, 0]);
  });
});

it('limits what is set for an endpoint to its host and those below it, and never gives way for AWS', async () => {
  const names = { hosts: [...hosts, 'other.test'] };
  await using selfSigned = await startTlsServer(makeCertificate({ name: 'server', ...names }));
  await using ofCompany = await startTlsServer(
    makeCertificate({ name: 'server', ...names, issuer: company }),
  );
  // Uses the agent without the SDK and answers with the body or the error's code. The host goes to
  // the proxy by name, so names such as 'other.test' need not resolve on this machine.
  const get = async (host: string, { port }: TlsServer, options: Partial<NetworkOptions>) => {
    const proxyEnv = { HTTPS_PROXY: proxy.url };
    // `options` is spread last, so the AWS case below can replace the scope 'storage' by its own
    // host.
    const { httpsAgent } = createAgents({ sources: [], scopeHost: 'storage', proxyEnv, ...options })!;
    try {
      // `once` rejects when the request emits 'error' before 'response', which is how a refused
      // certificate reaches the `catch`.
      const [response] = await once(https.get({ host, port, agent: httpsAgent }), 'response');
      // The `await` is needed: without it, `finally` would destroy the agent while the body is
      // still on its way.
      return await text(response);
    } catch (error) {
      return (error as NodeJS.ErrnoException).code;
    } finally {
      httpsAgent.destroy();
    }
  };
  const s3 = 's3.us-east-1.amazonaws.com';
  const allowSelfSigned = true;
  expect(await get('photos.storage', selfSigned, { allowSelfSigned })).toBe('ok');
  expect(await get('other.test', selfSigned, { allowSelfSigned })).toBe('DEPTH_ZERO_SELF_SIGNED_CERT');
  // The scope fits here, so the refusal comes from the AWS check in `tlsOverridesFor` and not from
  // a host out of scope.
  expect(await get(s3, selfSigned, { allowSelfSigned, scopeHost: s3 })).toBe('DEPTH_ZERO_SELF_SIGNED_CERT');

  const extraCa = [company.cert];
  expect(await get('photos.storage', ofCompany, { extraCa })).toBe('ok');
  // Out of scope the extra CA is left out as well, and the server is judged by the default trust
  // store, which does not know the company.
  expect(await get('other.test', ofCompany, { extraCa })).toBe('UNABLE_TO_VERIFY_LEAF_SIGNATURE');
});

it('trusts a certificate of the bundle also without the one that it was signed with', async () => {
  await using storage = await startStorage();
  const endpoint = `https://localhost:${storage.port}`;
  const network = openSettings();
  // Replaces the CA in the bundle by the server's own certificate, whose issuer is then nowhere to
  // be found. The connection works because the agent sets `allowPartialTrustChain`, which lets a
  // chain end at a trusted certificate that is not self-signed.
  writeFileSync(caBundlePath, trusted.cert);
  network.setEndpointTlsSettings({ endpoint, caBundlePath });
  const client = connect(endpoint, network.awsClientNetworkConfig({ endpoint }));
  expect(await listBuckets(client)).toBe('photos');
  client.destroy();
});

it('reaches AWS through a proxy that asks for a password and shows certificates of its own', async () => {
  await using inspecting = await startStorage();
  await using guarded = await startConnectProxy({ credentials: 'me:se@cret' });
  const endpoint = `https://s3.us-east-1.amazonaws.com:${inspecting.port}`;
  const list = async (credentials: string, env: NodeJS.ProcessEnv) => {
    // The credentials go into the URL, where the '@' of the password has to be written as '%40':
    // 'me:se%40cret' stands for 'me:se@cret'.
    const HTTPS_PROXY = guarded.url.replace('//', `//${credentials}@`);
    // No endpoint has settings here, so the trust in the proxy's certificate has to come from
    // `AWS_CA_BUNDLE`.
    const client = connect(endpoint, openSettings({ HTTPS_PROXY, ...env }).awsClientNetworkConfig());
    const result = await listBuckets(client);
    client.destroy();
    return result;
  };
  expect(await list('me:se%40cret', { AWS_CA_BUNDLE: caBundlePath })).toBe('photos');
  expect(await list('me:se%40cret', {})).toMatch(unknownIssuer);
  // The proxy refuses before any TLS handshake with the server. Its answer has to reach the user
  // as an error, but without the password that was in the URL.
  const refused = await list('me:wrong', { AWS_CA_BUNDLE: caBundlePath });
  expect(refused).toMatch(/^ERR_PROXY_TUNNEL: .* 407 Proxy Authentication Required$/);
  expect(refused).not.toContain('wrong');
  await expect.poll(() => guarded.connections).toBe(0);
});

it.each([
  ['localhost', true],
  // The bucket's own host, below the one that the settings are for.
  ['storage', false],
])('carries large objects to and from %s', async (host, forcePathStyle) => {
  await using storage = await startStorage();
  const endpoint = `https://${host}:${storage.port}`;
  const network = openSettings({ HTTPS_PROXY: proxy.url });
  network.setEndpointTlsSettings({ endpoint, caBundlePath });
  // `forcePathStyle` replaces the default of `connect`. When false, the SDK moves the bucket into
  // the host, so requests go to 'photos.storage' while the CA bundle was set for 'storage'.
  const client = connect(endpoint, { forcePathStyle, ...network.awsClientNetworkConfig({ endpoint }) });
  const object = { Bucket: 'photos', Key: host };
  // Far more than fits into one chunk, and random, so that lost or swapped parts would show in the
  // comparison.
  const content = randomBytes(5_000_000);
  await client.send(new PutObjectCommand({ ...object, Body: content }));
  const { Body } = await client.send(new GetObjectCommand(object));
  expect(content.equals(await Body!.transformToByteArray())).toBe(true);
  client.destroy();
  // Compared as sets, because the number of tunnels depends on whether the download reuses the
  // connection of the upload.
  expect(new Set(proxy.tunnels)).toEqual(
    new Set(host === 'localhost' ? [] : [`photos.storage:${storage.port}`]),
  );
});

it('closes the connections of a shared handler when the settings change', async () => {
  await using storage = await startStorage();
  const endpoint = `https://storage:${storage.port}`;
  const network = openSettings({ HTTPS_PROXY: proxy.url });
  network.setEndpointTlsSettings({ endpoint, caBundlePath });
  const list = () => {
    const requestHandler = network.cachedAwsRequestHandler('test', { endpoint }, { requestTimeout: 5000 })!;
    // The client is not destroyed here: that would destroy the handler too, which the other
    // listings share.
    return listBuckets(connect(endpoint, { requestHandler }));
  };
  // Two listings at once need two connections. The third finds one of them idle and reuses it, so
  // both counts stay at two.
  expect(await Promise.all([list(), list()])).toEqual(['photos', 'photos']);
  expect(await list()).toBe('photos');
  expect([storage.connections, proxy.connections]).toEqual([2, 2]);
  // The proxy still comes from the environment in this mode, so the listing after the change can
  // succeed over a new connection.
  network.setProxySettings({ mode: 'environment' });
  await expect.poll(() => [storage.connections, proxy.connections]).toEqual([0, 0]);
  expect(await list()).toBe('photos');
  // One more change, which closes the connection that the last listing left open.
  network.setProxySettings({ mode: 'off' });
});

it('gives up waiting for a proxy that never answers when its handler is closed', async () => {
  await using silent = await startConnectProxy({ silent: true });
  const client = connect(
    'https://storage',
    openSettings({ HTTPS_PROXY: silent.url }).awsClientNetworkConfig(),
  );
  const listing = listBuckets(client);
  // Waits until the proxy has received the request for a tunnel, so that the client is closed in
  // the middle of the wait. The endpoint names no port, hence 443.
  await expect.poll(() => silent.tunnels).toEqual(['storage:443']);
  client.destroy();
  // This error comes from `ScopedTlsAgent.destroy`, which ends the sockets that it keeps track of
  // itself. Without that, the listing would go on waiting for the proxy's answer.
  expect(await listing).toBe('ECONNRESET: socket hang up');
  await expect.poll(() => silent.connections).toBe(0);
});
