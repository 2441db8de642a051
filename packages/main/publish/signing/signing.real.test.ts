import { createSign, generateKeyPairSync } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { CloudFront } from '@aws-sdk/client-cloudfront';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestPublish } from '../testPublish.ts';

const aws = await startAwsForTests();
const cloudFront = new CloudFront({
  endpoint: aws.endpoint,
  region: 'us-east-1',
  credentials: aws.credentials,
});
const makeKeys = () =>
  generateKeyPairSync('rsa', {
    modulusLength: 2048,
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });
/**
 * Made once for all tests. Only the first is ever given to CloudFront, so the second stands for a
 * key that the path does not trust.
 */
const [trusted, other] = [makeKeys(), makeKeys()];

let session: TestPublish;
let distributionId: string;
let keyId: string;
beforeEach(async () => {
  // Every test uses the same caller references and names, so it starts from an emptied account.
  await aws.erase();
  session = new TestPublish(aws.credentials);
  // The session only names this folder; `sign` could not write its key file without it.
  mkdirSync(session.folder);
  const { PublicKey } = await cloudFront.createPublicKey({
    PublicKeyConfig: { CallerReference: '1', Name: 'press', EncodedKey: trusted.publicKey },
  });
  keyId = PublicKey!.Id!;
  const { KeyGroup } = await cloudFront.createKeyGroup({
    KeyGroupConfig: { Name: 'Press', Items: [keyId] },
  });
  const behavior = {
    TargetOriginId: 'files',
    ViewerProtocolPolicy: 'https-only',
    CachePolicyId: '658327ea-f89d-4fab-a63d-7e88639e58f6',
  };
  // Has to follow the key group, whose id CloudFront gives out, as the group has to follow its
  // key.
  const TrustedKeyGroups = { Enabled: true, Quantity: 1, Items: [KeyGroup!.Id!] };
  const made = await session.api.createDistribution({
    CallerReference: '1',
    Comment: '',
    Enabled: true,
    Origins: {
      Quantity: 1,
      Items: [
        { Id: 'files', DomainName: 'site.s3.amazonaws.com', S3OriginConfig: { OriginAccessIdentity: '' } },
      ],
    },
    DefaultCacheBehavior: behavior,
    CacheBehaviors: { Quantity: 1, Items: [{ ...behavior, PathPattern: 'press/*', TrustedKeyGroups }] },
    ViewerCertificate: { CloudFrontDefaultCertificate: true },
  });
  if (!made.success) throw new Error(made.error);
  distributionId = made.distribution.Id;
});
afterEach(() => session[Symbol.dispose]());

/**
 * The defaults make a request that succeeds, so a test changes just the one thing it is about.
 */
async function sign(path: string, key = trusted.privateKey, until = '2099-01-01T00:00:00Z') {
  const keyFile = join(session.folder, 'key.pem');
  writeFileSync(keyFile, key);
  session.chosen = keyFile;
  // The dialog answers with `session.chosen`. Without this step the file would be refused, as the
  // last test shows for another one.
  await session.api.zavuDeliveryChoosePrivateKey();
  return await session.api.zavuDeliverySign({ distributionId, path, until, keyFile });
}

/** As CloudFront's documentation has it. */
function signatureOf(resource: string): string {
  // Must equal the signed text to the letter, including the order of members and the lack of
  // blanks. 4070908800 is 2099-01-01T00:00:00Z in seconds, the default of `sign`.
  const policy = `{"Statement":[{"Resource":"${resource}","Condition":{"DateLessThan":{"AWS:EpochTime":4070908800}}}]}`;
  // RSA signatures of this kind have no random part, so the same text and key give the same result
  // and can be compared.
  const signature = createSign('RSA-SHA1').update(policy).sign(trusted.privateKey, 'base64');
  return signature.replaceAll('+', '-').replaceAll('=', '_').replaceAll('/', '~');
}

test('a link lets in to one file, and that of a folder to all of its files', async () => {
  const site = `https://${distributionId.toLowerCase()}.cloudfront.net`;
  // The typed path has no slash in front and a blank in it; the link must have the slash and
  // `%20`.
  const file = `${site}/press/a%20b.pdf`;
  expect(await sign('press/a b.pdf')).toMatchObject({
    isNeeded: true,
    link: `${file}?Expires=4070908800&Key-Pair-Id=${keyId}&Signature=${signatureOf(file)}`,
  });
  const folder = await sign('/press/*');
  const signature = signatureOf(`${site}/press/*`);
  // The signature can stand in the pattern as it is: after the replacements it has only letters,
  // digits, `-`, `_` and `~`.
  expect(folder).toMatchObject({
    link: expect.stringMatching(`^${site}/press/\\?Policy=.*Signature=${signature}$`),
    cookies: { 'CloudFront-Key-Pair-Id': keyId, 'CloudFront-Signature': signature },
  });
});

test('what would end in 403 is told before, and where no signature is needed, too', async () => {
  // Falls to the default behavior, which has no key groups, so the valid key and time go unused.
  expect(await sign('/index.html')).toEqual({
    success: true,
    isNeeded: false,
    link: `https://${distributionId.toLowerCase()}.cloudfront.net/index.html`,
  });
  expect(await sign('/press/a', other.privateKey)).toMatchObject({
    code: 'KeyNotTrusted',
    error: expect.stringContaining('the keys of Press'),
  });
  expect(await sign('/press/a', trusted.privateKey, '2020-01-01T00:00:00Z')).toMatchObject({
    error: 'Choose a time that is still to come',
  });
  // This file was chosen properly and fails only when it is parsed.
  expect(await sign('/press/a', 'no key')).toMatchObject({ code: 'InvalidKey' });
  // Exists on many systems, but was never chosen in the dialog, so it is refused before it is
  // opened.
  const foreign = { distributionId, path: '/press/a', until: '2099-01-01T00:00:00Z', keyFile: '/etc/passwd' };
  expect(await session.api.zavuDeliverySign(foreign)).toMatchObject({
    error: 'Choose the file of your private key',
  });
  expect(await session.api.zavuEdgeListKeyGroups()).toMatchObject({
    keyGroups: [{ name: 'Press', keys: [keyId] }],
  });
});
