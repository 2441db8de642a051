/*
 * Signs access to one file or folder of a distribution with a private key from disk. It first
 * finds the cache behavior that serves the path and returns a plain link if that asks for no
 * signature. Otherwise it checks the time and the key file, looks among the trusted key groups for
 * the public key that matches, and signs a link and cookies under that key's id. Requests to AWS
 * go one after another, and each failure ends the whole call with a coded error.
 */
import { createPrivateKey, createPublicKey, type KeyObject } from 'node:crypto';
import { open } from 'node:fs/promises';
import type {
  CacheBehavior,
  CloudFront,
  DefaultCacheBehavior,
  Distribution,
} from '@aws-sdk/client-cloudfront';
import type { SignedDelivery } from '@corvane/bridge/publish/edge.ts';
import { permitted, requireDistributionId } from '../../delivery/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { isFilled, readIsoDate, requireInput, trimmed } from '../../requests/inputs.ts';
import { fitsPattern } from '../../text/fitsPattern.ts';
import { toKeyGroup } from './keyGroups.ts';

type Wanted = Record<'distributionId' | 'path' | 'until' | 'keyFile', unknown>;

/** Makes a link, and cookies, that let somebody see a file or a folder until then. The key is read for this alone. */
export async function signDelivery(
  cloudFront: CloudFront,
  { distributionId, path: typed, until, keyFile }: Wanted,
  mayRead: (file: string) => boolean,
): Promise<SignedDelivery> {
  requireDistributionId(distributionId);
  // Leaves exactly one slash in front: `press/a b.pdf` and `//press/a b.pdf` both become `/press/a
  // b.pdf`. Anything but text becomes `/`.
  const path = `/${trimmed(typed).replace(/^\/+/, '')}`;
  requireInput(
    !/\*./.test(path) && !/[?#]/.test(path),
    'Name a file such as /report.pdf, or a folder such as /docs/*',
  );
  const { Distribution } = await permitted('cloudfront:GetDistribution', () =>
    cloudFront.getDistribution({ Id: distributionId }),
  );
  // The address keeps the star, because the policy below needs it; the link goes without.
  const address = `https://${hostOf(Distribution!)}${encodeURI(path)}`;
  const link = address.replace(/\*$/, '');
  const behavior = behaviorFor(Distribution!, path.replace(/\*$/, ''));
  const { TrustedKeyGroups: groups, TrustedSigners: signers } = behavior;
  // Leaves before the time and the key file are looked at, so neither is needed for an open path.
  if (!groups?.Enabled && !signers?.Enabled) return { isNeeded: false, link };
  requireInput(
    groups?.Enabled,
    'This path trusts the keys of whole accounts, which AWS has replaced by key groups. Give its cache behavior a key group first.',
    'NoKeyGroup',
  );

  const end = readIsoDate(until);
  // `end` is undefined for what is no ISO date, and that fails here as well.
  requireInput(end && end.getTime() > Date.now(), 'Choose a time that is still to come');
  // Has to come before the file is opened: the path is sent by the window, and `mayRead` decides
  // whether it may be used.
  requireInput(isFilled(keyFile) && mayRead(keyFile), 'Choose the file of your private key');
  const key = await readPrivateKey(keyFile);
  const keyPairId = await findKeyPair(cloudFront, groups.Items ?? [], key);
  const privateKey = key.export({ type: 'pkcs8', format: 'pem' });
  const { getSignedCookies, getSignedUrl } = await import('@aws-sdk/cloudfront-signer');
  const sign = { keyPairId, privateKey };
  const dateLessThan = end;
  // Without a policy of its own, a signature is for one address only.
  const policy = JSON.stringify({
    Statement: [
      {
        Resource: address,
        Condition: { DateLessThan: { 'AWS:EpochTime': Math.floor(end.getTime() / 1000) } },
      },
    ],
  });
  // A folder's link ends in its slash, while its policy names the address with the star. A file's
  // link takes `dateLessThan` instead and so carries `Expires` rather than a whole policy.
  const isFolder = path.endsWith('*');
  const cookies = getSignedCookies({ ...sign, policy });
  return {
    isNeeded: true,
    link: getSignedUrl(isFolder ? { ...sign, url: link, policy } : { ...sign, url: link, dateLessThan }),
    cookies: Object.fromEntries(Object.entries(cookies).map(([name, value]) => [name, String(value)])),
  };
}

/** The first of the names that the site has given itself, or else the distribution's. */
function hostOf({ DomainName, DistributionConfig }: Distribution): string {
  return DistributionConfig?.Aliases?.Items?.find((name) => !name.startsWith('*')) ?? DomainName!;
}

function behaviorFor(
  { DistributionConfig }: Distribution,
  path: string,
): DefaultCacheBehavior | CacheBehavior {
  const first = DistributionConfig?.CacheBehaviors?.Items?.find(({ PathPattern = '' }) =>
    fitsPattern(path, PathPattern.replace(/^\/?/, '/')),
  );
  return first ?? DistributionConfig!.DefaultCacheBehavior!;
}

/** In bytes. No key is longer. */
const longestKey = 16_384;

async function readPrivateKey(path: string): Promise<KeyObject> {
  await using file = await open(path);
  // Reads no more than the buffer holds, however large the chosen file is.
  const { bytesRead, buffer } = await file.read({ buffer: Buffer.alloc(longestKey) });
  try {
    return createPrivateKey(buffer.subarray(0, bytesRead));
  } catch {
    // What OpenSSL says of it could quote the file.
    throw codedError(
      'InvalidKey',
      'This file is no private key in PEM form, or it is protected by a passphrase.',
    );
  } finally {
    // Done after success and failure alike; by then the key object has been made from these bytes.
    buffer.fill(0);
  }
}

/** Which of the trusted public keys belongs to a private one. With another key, CloudFront would answer 403. */
async function findKeyPair(
  cloudFront: CloudFront,
  groups: readonly string[],
  key: KeyObject,
): Promise<string> {
  const publicKey = createPublicKey(key);
  // Gathered only for the error message.
  const names: string[] = [];
  for (const Id of groups) {
    const { KeyGroup } = await permitted('cloudfront:GetKeyGroup', () => cloudFront.getKeyGroup({ Id }));
    const { name, keys } = toKeyGroup(KeyGroup!);
    names.push(name);
    for (const id of keys) {
      const { PublicKey } = await permitted('cloudfront:GetPublicKey', () =>
        cloudFront.getPublicKey({ Id: id }),
      );
      const encoded = PublicKey?.PublicKeyConfig?.EncodedKey;
      // Compares the keys themselves, not their PEM text, so other line breaks make no difference.
      if (encoded && createPublicKey(encoded).equals(publicKey)) return id;
    }
  }
  throw codedError(
    'KeyNotTrusted',
    `This path trusts only the keys of ${names.join(' and ')}, and yours is none of them. CloudFront would answer 403.`,
  );
}
