/*
 * Checks the form's rules and the configuration built from it, without rendering or calling AWS.
 */
import { expect, test } from 'vitest';
import { configOf, controlNameFor, emptyForm, formFault } from './distributionForm.ts';

test('domain names count once, and need a certificate of us-east-1', () => {
  // Two spellings of one name plus an empty entry after the last comma: one lower-case alias must
  // remain.
  const form = { ...emptyForm, bucket: 'photos', names: ' WWW.example.com, www.example.com ,' };
  const certificate = (region: string) => `arn:aws:acm:${region}:123456789012:certificate/1a-2b`;
  expect(formFault({ ...form, certificate: certificate('eu-west-1') })?.title).toBe('Certificate required');
  // The spaces around the ARN must be gone in the configuration.
  const good = { ...form, certificate: ` ${certificate('us-east-1')} ` };
  expect(formFault(good)).toBeUndefined();
  const host = 'photos.s3.eu-west-1.amazonaws.com';
  expect(configOf(good, { host, controlId: 'E1' })).toMatchObject({
    Aliases: { Quantity: 1, Items: ['www.example.com'] },
    Origins: { Items: [{ DomainName: host, OriginAccessControlId: 'E1' }] },
    ViewerCertificate: { ACMCertificateArn: certificate('us-east-1'), CloudFrontDefaultCertificate: false },
  });
});

test('a bucket with a dot cannot be signed for, and the longest name still leaves room for the time', () => {
  // The same bucket passes once signing is off.
  expect(formFault({ ...emptyForm, bucket: 'my.photos' })?.title).toContain('Dotted bucket name');
  expect(formFault({ ...emptyForm, bucket: 'my.photos', isSigned: false })).toBeUndefined();
  // "corvane-", a dash and eight characters of time take 17 of 64, so 47 of the 63 letters remain.
  expect(controlNameFor('b'.repeat(63), 1.8e12)).toMatch(/^corvane-b+-[a-z\d]{8}$/);
  expect(controlNameFor('b'.repeat(63), 1.8e12)).toHaveLength(64);
});
