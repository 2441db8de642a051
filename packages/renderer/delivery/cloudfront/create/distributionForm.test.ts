import { expect, test } from 'vitest';
import { configOf, controlNameFor, emptyForm, formFault } from './distributionForm.ts';
import { readerPolicy, withReader } from './readerPolicy.ts';

const arn = 'arn:aws:cloudfront::123456789012:distribution/E2';
const added = readerPolicy('photos', arn);
const [mine] = added.Statement;
const others = { Sid: 'Partner', Effect: 'Allow', Principal: '*', Action: 's3:GetObject', Resource: '*' };

test.each([
  ['no policy', null, [mine]],
  ['a lone statement', { Id: 'kept', Statement: others }, [others, mine]],
  [
    'that of an earlier distribution',
    { Statement: [mine, others] },
    [mine, others, { ...mine, Sid: `${mine!.Sid}2` }],
  ],
])('a distribution may read a bucket that has %s, and all else stays', (_, policy, Statement) => {
  const text = policy && JSON.stringify(policy);
  expect(JSON.parse(withReader(text, added))).toEqual({ Version: '2012-10-17', ...policy, Statement });
});

test('a policy that could not be written back as it is stays as it is', () => {
  expect(() => withReader('{"Statement":[],"Statement":[]}', added)).toThrow('stands twice');
});

test('domain names count once, and need a certificate of us-east-1', () => {
  const form = { ...emptyForm, bucket: 'photos', names: ' WWW.example.com, www.example.com ,' };
  const certificate = (region: string) => `arn:aws:acm:${region}:123456789012:certificate/1a-2b`;
  expect(formFault({ ...form, certificate: certificate('eu-west-1') })?.title).toBe('Certificate required');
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
  expect(formFault({ ...emptyForm, bucket: 'my.photos' })?.title).toContain('Dotted bucket name');
  expect(formFault({ ...emptyForm, bucket: 'my.photos', isSigned: false })).toBeUndefined();
  expect(controlNameFor('b'.repeat(63), 1.8e12)).toMatch(/^corvane-b+-[a-z\d]{8}$/);
  expect(controlNameFor('b'.repeat(63), 1.8e12)).toHaveLength(64);
});
