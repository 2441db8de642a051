/*
 * Turns what somebody fills in for a new CloudFront distribution into the request that creates it.
 * The fields start as `emptyForm`; `formFault` stops a form that cannot work, `reviewOf` sums it
 * up for confirmation, and `configOf` builds the configuration to send. `namesOf` and
 * `signedBucket` are the shared readings of the raw fields, so that check, summary and
 * configuration agree on the domains and the signing. Nothing here calls AWS: the origin's host
 * and the id of the access control have to be found first and handed to `configOf`.
 */
import type { DistributionConfig } from '@corvane/bridge/delivery/distributions.ts';
import type { BillableOperationRequest } from '../../../cost/index.ts';

export interface DistributionForm {
  originType: 's3' | 'custom';
  /**
   * Counts when `originType` is 's3'; for 'custom', `domain` takes its place.
   */
  bucket: string;
  /** Whether CloudFront signs what it asks of the bucket, so that this can stay private. */
  isSigned: boolean;
  domain: string;
  rootObject: string;
  /** Separated by commas. */
  names: string;
  /**
   * Matters only when `names` yields a domain; without one, CloudFront's default certificate is
   * used.
   */
  certificate: string;
  comment: string;
  isEnabled: boolean;
  isLogged: boolean;
  /**
   * The bare bucket name: `configOf` adds the S3 host suffix.
   */
  logBucket: string;
  logPrefix: string;
}

export const emptyForm: DistributionForm = {
  originType: 's3',
  bucket: '',
  isSigned: true,
  domain: '',
  rootObject: 'index.html',
  names: '',
  certificate: '',
  comment: '',
  isEnabled: true,
  isLogged: false,
  logBucket: '',
  logPrefix: '',
};

/** The form's bucket, when CloudFront is to sign what it asks of it. */
export const signedBucket = ({ originType, isSigned, bucket }: DistributionForm) =>
  originType === 's3' && isSigned ? bucket : undefined;

/** The site's own domain names, each once. */
export function namesOf({ names }: DistributionForm): string[] {
  // 'A.com, a.com,,' becomes 'a.com' twice and two blanks; the Set keeps one of each and the
  // filter drops the blank, which gives ['a.com']. Lower-casing has to come before the Set, or two
  // spellings of one domain would both stay.
  const each = names.split(',').map((name) => name.trim().toLowerCase());
  return [...new Set(each)].filter(Boolean);
}

/** Why no distribution can be made of the form, if so. */
export function formFault(form: DistributionForm): { title: string; message: string } | undefined {
  const bucket = signedBucket(form);
  if (bucket?.includes('.'))
    return {
      title: 'Dotted bucket name not supported with OAC',
      message: `'${bucket}' contains a dot. CloudFront connects to S3 origins via virtual-hosted-style HTTPS, and the S3 TLS wildcard doesn't cover sub-subdomains, so the origin would fail TLS handshake. Use a bucket without dots, or skip OAC and use a custom origin domain.`,
    };
  // The partition may vary but the Region may not, as CloudFront takes viewer certificates from
  // us-east-1 alone.
  const isCertificate = /^arn:[a-z\d-]+:acm:us-east-1:\d{12}:certificate\/[\da-f-]+$/i;
  if (namesOf(form).length && !isCertificate.test(form.certificate.trim()))
    return {
      title: 'Certificate required',
      message: 'Custom domains require a valid ACM certificate ARN from us-east-1.',
    };
  return undefined;
}

export function reviewOf(form: DistributionForm): BillableOperationRequest {
  const isBucket = form.originType === 's3';
  // Needed only with signing: one right to make the access control, the other to let the
  // distribution into the bucket.
  const signing = ['cloudfront:CreateOriginAccessControl', 's3:PutBucketPolicy'];
  return {
    operation: 'cloudfront-create',
    region: 'global',
    resource: `cloudfront → ${isBucket ? `s3://${form.bucket}` : form.domain}`,
    permissions: [
      'cloudfront:CreateDistribution',
      'cloudfront:GetDistribution',
      ...(signedBucket(form) ? signing : []),
    ],
    details: [
      `Origin type: ${isBucket ? 'Amazon S3' : 'custom'}`,
      `Distribution starts ${form.isEnabled ? 'enabled' : 'disabled'}`,
      form.isLogged
        ? `Access logs stored in s3://${form.logBucket}/${form.logPrefix}`
        : 'Access logging disabled',
    ],
  };
}

/** A name for an access control that no other has, as long as CloudFront allows. */
export function controlNameFor(bucket: string, now = Date.now()): string {
  // A present-day time in base 36 has 8 characters, so `end` has 9 and `beginning` 8, which leaves
  // 64 - 8 - 9 = 47 for the bucket. The bucket is cut and not the time, because the time is what
  // tells two controls of one bucket apart.
  const end = `-${now.toString(36)}`;
  const beginning = 'corvane-';
  return `${beginning}${bucket.slice(0, 64 - beginning.length - end.length)}${end}`;
}

/**
 * CloudFront wants a count beside the items: list('GET', 'HEAD') gives { Quantity: 2, Items:
 * ['GET', 'HEAD'] }. Counting here keeps the two in step.
 */
const list = (...Items: unknown[]) => ({ Quantity: Items.length, Items });
const none = { Quantity: 0 };
const readingMethods = list('GET', 'HEAD');
/** AWS's own policy "CachingOptimized". */
const cachingOptimized = '658327ea-f89d-4fab-a63d-7e88639e58f6';

/** `host` is the origin's; `controlId` names the access control by which CloudFront signs. */
export function configOf(
  form: DistributionForm,
  { host, controlId }: { host: string; controlId: string | undefined },
): DistributionConfig {
  const names = namesOf(form);
  // Used both as the origin's `Id` and as the behavior's `TargetOriginId`; the two must match for
  // requests to find their origin.
  const id = `origin-${host}`;
  const security = { MinimumProtocolVersion: 'TLSv1.2_2021' };
  const asked =
    form.originType === 's3'
      ? {
          S3OriginConfig: { OriginAccessIdentity: '' },
          ...(controlId && { OriginAccessControlId: controlId }),
        }
      : {
          CustomOriginConfig: {
            HTTPPort: 80,
            HTTPSPort: 443,
            OriginProtocolPolicy: 'https-only',
            OriginSslProtocols: list('TLSv1.2'),
          },
        };
  // `CallerReference` comes from the clock, so a later attempt counts as a new request and not as
  // a repeat of the first.
  return {
    CallerReference: String(Date.now()),
    Aliases: list(...names),
    DefaultRootObject: form.rootObject,
    Origins: list({ Id: id, DomainName: host, CustomHeaders: none, ...asked }),
    DefaultCacheBehavior: {
      TargetOriginId: id,
      ViewerProtocolPolicy: 'redirect-to-https',
      AllowedMethods: { ...readingMethods, CachedMethods: readingMethods },
      CachePolicyId: cachingOptimized,
      Compress: true,
      TrustedSigners: { Enabled: false, ...none },
      TrustedKeyGroups: { Enabled: false, ...none },
    },
    CacheBehaviors: none,
    CustomErrorResponses: none,
    Comment: form.comment,
    Logging: {
      Enabled: form.isLogged,
      IncludeCookies: false,
      // CloudFront takes no Region in it.
      Bucket: form.isLogged ? `${form.logBucket}.s3.amazonaws.com` : '',
      Prefix: form.isLogged ? form.logPrefix : '',
    },
    HttpVersion: 'http2and3',
    IsIPV6Enabled: true,
    ViewerCertificate: names.length
      ? {
          ...security,
          ACMCertificateArn: form.certificate.trim(),
          SSLSupportMethod: 'sni-only',
          CloudFrontDefaultCertificate: false,
        }
      : { ...security, CloudFrontDefaultCertificate: true },
    Enabled: form.isEnabled,
  };
}
