/*
 * Renders the bucket properties sheet in a browser against mocked requests and compares the text
 * beside each label. Before each test the mocks describe a fully configured bucket on AWS, and a
 * test then overrides just the replies it is about. The tests cover a configured and a bare
 * bucket, refused reads, reopening, compatible servers and a missing bucket name. The shared
 * helpers open the sheet, wait for the reads to settle and collect the rows as plain objects.
 */
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { BucketCost } from '@corvane/bridge/cost/bucketCost.ts';
import { publicGroups } from '@corvane/bridge/permissions/acl.ts';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore, regionStore } from '../../connections/index.ts';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { BucketPropertiesSheet } from './BucketPropertiesSheet.tsx';

/**
 * 1536 bytes are 1.5 × 1024, which the breakdown shows as "1.50 KB".
 */
const line = (storageType: string, cost: number) => ({ storageType, cost, sizeBytes: 1536, pricePerGB: 1 });
/**
 * The breakdown has five entries where the sheet shows four, so "C" must not turn up. Its costs
 * add up to 14 and not to 12.5, which proves that the cost row shows the given total and not a
 * sum.
 */
const measured: BucketCost = {
  cost: 12.5,
  sizeBytes: 150 * 1024 ** 2,
  currency: 'USD',
  region: 'eu-west-1',
  breakdown: [
    line('StandardStorage', 9),
    line('GlacierStorage', 2),
    line('A', 1),
    line('B', 1),
    line('C', 1),
  ],
  estimatedAt: '2026-08-01T00:00:00.000Z',
  metricStatus: 'fresh',
  metricLatestAt: '2026-07-31T00:00:00.000Z',
  metricAgeHours: 24,
};
const websiteUrl = 'http://shop.s3-website-eu-west-1.amazonaws.com';
/**
 * The second key holds a right-to-left override, which would make the name read as if it ended
 * otherwise; the sheet must show U+FFFD in its place. The value of 256 characters checks that a
 * long tag is there in full, in the badge and in its tooltip.
 */
const tags = [
  { key: 'team', value: 'photos' },
  { key: 'invoice\u202egpj.exe', value: 'x'.repeat(256) },
];

/**
 * One mock for each request the sheet makes. They are kept in one object so that a test can refuse
 * them all, or check that none was called, with a single loop.
 */
const main = {
  getBucketRegion: vi.fn<typeof api.getBucketRegion>(),
  getBucketCost: vi.fn<typeof api.getBucketCost>(),
  getBucketVersioning: vi.fn<typeof api.getBucketVersioning>(),
  getBucketWebsite: vi.fn<typeof api.getBucketWebsite>(),
  getBucketTagging: vi.fn<typeof api.getBucketTagging>(),
  getPublicAccessBlock: vi.fn<typeof api.getPublicAccessBlock>(),
  getBucketPolicy: vi.fn<typeof api.getBucketPolicy>(),
  getBucketAcl: vi.fn<typeof api.getBucketAcl>(),
  getBucketLifecycleConfiguration: vi.fn<typeof api.getBucketLifecycleConfiguration>(),
  getBucketReplication: vi.fn<typeof api.getBucketReplication>(),
  getBucketNotificationConfiguration: vi.fn<typeof api.getBucketNotificationConfiguration>(),
  getBucketCors: vi.fn<typeof api.getBucketCors>(),
};
const block = {
  BlockPublicAcls: true,
  IgnorePublicAcls: true,
  BlockPublicPolicy: true,
  RestrictPublicBuckets: true,
};
/**
 * The owner's grantee has an id and no URI, while the other names the group of everybody. Just the
 * second may bring up the "Public grantee" pill.
 */
const owner = { grantee: { type: 'CanonicalUser', id: 'ada' }, permission: 'FULL_CONTROL' } as const;
const everybody = { grantee: { type: 'Group', uri: publicGroups.all }, permission: 'READ' } as const;
const events = ['s3:ObjectCreated:*'];
/**
 * The labels of the rows that removeSettings() empties. Versioning and the website are compared
 * apart from them.
 */
const settings = [
  'Public access',
  'Bucket policy',
  'ACL grants',
  'Lifecycle',
  'Replication',
  'Notifications',
  'CORS',
];
/**
 * The blank at the end of "1 grant " is real: the ACL row writes a space after the count even
 * where no pill follows, and textContent keeps it.
 */
const noSettings = {
  'Public access': 'Partial / open',
  'Bucket policy': 'None',
  'ACL grants': '1 grant ',
  Lifecycle: 'No rules',
  Replication: 'Not configured',
  Notifications: 'None',
  CORS: 'Not configured',
};
const openExternalLink = vi.fn<typeof api.openExternalLink>(async () => ({ success: true }));

// mockReset drops the replies as well as the calls of the test before, so each test starts from
// the same configured bucket. The link mock is just cleared, which keeps its reply.
beforeEach(() => {
  // The connection's Region differs from the bucket's, eu-west-1, so a row or console address that
  // used the connection's Region would fail the first test.
  regionStore.setState({ region: 'us-east-1' });
  credentialsStore.setState({ endpointUrl: undefined });
  main.getBucketRegion.mockReset().mockResolvedValue({ success: true, region: 'eu-west-1' });
  main.getBucketCost.mockReset().mockResolvedValue({ success: true, ...measured });
  main.getBucketVersioning
    .mockReset()
    .mockResolvedValue({ success: true, status: 'Suspended', mfaDelete: 'Disabled' });
  main.getBucketWebsite.mockReset().mockResolvedValue({ success: true, config: {}, websiteUrl });
  main.getBucketTagging.mockReset().mockResolvedValue({ success: true, tags });
  main.getPublicAccessBlock.mockReset().mockResolvedValue({ success: true, config: block });
  main.getBucketPolicy.mockReset().mockResolvedValue({ success: true, policy: '{}' });
  main.getBucketAcl
    .mockReset()
    .mockResolvedValue({ success: true, acl: { owner: { id: 'ada' }, grants: [owner, everybody] } });
  main.getBucketLifecycleConfiguration.mockReset().mockResolvedValue({ success: true, rules: [{}] });
  main.getBucketReplication.mockReset().mockResolvedValue({
    success: true,
    role: 'arn:aws:iam::123456789012:role/copies',
    rules: [{ destination: { bucket: 'copies' }, raw: {} }],
  });
  // One function, two queues, no topic and EventBridge switched on make the "4 targets" expected
  // below.
  main.getBucketNotificationConfiguration.mockReset().mockResolvedValue({
    success: true,
    lambdaConfigurations: [{ lambdaFunctionArn: 'a', events }],
    queueConfigurations: [
      { queueArn: 'b', events },
      { queueArn: 'c', events },
    ],
    topicConfigurations: [],
    eventBridgeConfiguration: { enabled: true },
  });
  main.getBucketCors.mockReset().mockResolvedValue({
    success: true,
    rules: [
      { AllowedMethods: ['GET'], AllowedOrigins: ['*'] },
      { AllowedMethods: ['PUT'], AllowedOrigins: ['*'] },
    ],
  });
  openExternalLink.mockClear();
});

/** Leaves a bucket as S3 makes it. */
function removeSettings() {
  // No block at all is a successful read with null, not an error, and must come out as "Partial /
  // open".
  main.getPublicAccessBlock.mockResolvedValue({ success: true, config: null });
  main.getBucketPolicy.mockResolvedValue({ success: true, policy: null });
  // The owner's grant stays, so the ACL row of a bare bucket counts one grant and not none.
  main.getBucketAcl.mockResolvedValue({ success: true, acl: { owner: { id: 'ada' }, grants: [owner] } });
  main.getBucketLifecycleConfiguration.mockResolvedValue({ success: true, rules: [] });
  main.getBucketReplication.mockResolvedValue({ success: true, role: null, rules: [] });
  main.getBucketNotificationConfiguration.mockResolvedValue({
    success: true,
    lambdaConfigurations: [],
    queueConfigurations: [],
    topicConfigurations: [],
    eventBridgeConfiguration: { enabled: false },
  });
  main.getBucketCors.mockResolvedValue({ success: true, rules: [] });
}

/**
 * The reads settle one by one, and textBeside() does not retry. Waiting until no "Loading…" is
 * left keeps the comparisons that follow from seeing half a sheet.
 */
async function open(bucketName = 'shop') {
  answerApi({ ...main, openExternalLink });
  await render(inWindow(<BucketPropertiesSheet bucketName={bucketName} isOpen onOpenChange={() => {}} />));
  await expect.element(page.getByText('Loading…')).not.toBeInTheDocument();
}
/** What stands beside a label. */
const textBeside = (label: string) =>
  page.getByText(label, { exact: true }).element().parentElement!.textContent.slice(label.length);
/**
 * Gathers several rows in one object, so that a failing comparison shows them all together. The
 * label is cut off the row's text by its length: "Size150 MB" without its first 4 characters is
 * "150 MB".
 */
const textsBeside = (...labels: string[]) =>
  Object.fromEntries(labels.map((label) => [label, textBeside(label)]));

test('tells what a bucket is, holds and costs', async () => {
  await open();
  expect(
    textsBeside('Name', 'ARN', 'Region', 'Console', 'Size', 'Est. cost / mo', 'Versioning', 'Static website'),
  ).toEqual({
    Name: 'shop',
    ARN: 'arn:aws:s3:::shop',
    Region: 'eu-west-1',
    Console: 'Open in AWS Console',
    Size: '150 MB',
    'Est. cost / mo': '$12.50',
    Versioning: 'Suspended',
    'Static website': 'Enabled',
  });
  expect(textsBeside(...settings)).toEqual({
    'Public access': 'Fully blocked',
    'Bucket policy': 'Attached',
    'ACL grants': '2 grants Public grantee',
    Lifecycle: '1 rule',
    Replication: '1 rule',
    Notifications: '4 targets',
    CORS: '2 rules',
  });
  // Elements come in document order: the storage types first, then the tags. Comparing the whole
  // list also proves that the fifth storage type is left out.
  const texts = (role: 'listitem') =>
    page
      .getByRole(role)
      .elements()
      .map(({ textContent }) => textContent);
  expect(texts('listitem')).toEqual([
    'StandardStorage1.50 KB · $9.00',
    'GlacierStorage1.50 KB · $2.00',
    'A1.50 KB · $1.00',
    'B1.50 KB · $1.00',
    'team = photos',
    `invoice\ufffdgpj.exe = ${'x'.repeat(256)}`,
  ]);
  await expectAccessible();

  await page.getByRole('button', { name: 'Open in AWS Console' }).click();
  // Versioning is "Suspended" here, so the button named "Enabled" is the website's link.
  await page.getByRole('button', { name: 'Enabled' }).click();
  expect(openExternalLink.mock.calls).toEqual([
    ['https://console.aws.amazon.com/s3/buckets/shop?region=eu-west-1'],
    [websiteUrl],
  ]);
  await userEvent.hover(page.getByText('x'.repeat(256)));
  await expect
    .element(page.getByRole('tooltip'))
    .toHaveTextContent(`invoice\ufffdgpj.exe = ${'x'.repeat(256)}`);
});

test('a bucket without settings has none, and one that AWS has not measured yet is not called empty', async () => {
  // The second spread overrides the metric fields of the measured bucket. A size of 0 together
  // with a missing metric must show "—", because nothing has been measured, and not a size of
  // zero.
  main.getBucketCost.mockResolvedValue({
    ...{ success: true, ...measured, cost: 0, sizeBytes: 0, breakdown: [] },
    ...{ metricStatus: 'missing', metricLatestAt: null, metricAgeHours: null },
  });
  main.getBucketVersioning.mockResolvedValue({ success: true, status: 'Disabled', mfaDelete: 'Disabled' });
  // A website that was never set up arrives as a failure with this code. The row must then read
  // "Disabled" and not "Unknown".
  main.getBucketWebsite.mockResolvedValue({ success: false, error: '', code: 'NoSuchWebsiteConfiguration' });
  main.getBucketTagging.mockResolvedValue({ success: true, tags: [] });
  removeSettings();
  await open();
  expect(textsBeside(...settings)).toEqual(noSettings);
  expect(textsBeside('Size', 'Est. cost / mo', 'Versioning', 'Static website')).toEqual({
    Size: '—',
    'Est. cost / mo': '— (AWS metric unpublished)',
    Versioning: 'Disabled',
    'Static website': 'Disabled',
  });
  await expect.element(page.getByText('No tags')).toBeVisible();
});

test('what may not be read is unknown, with the reason, until it can be read again', async () => {
  // Every request gets the same refusal, so the differences between the rows come from the sheet
  // alone. Rows that name a permission show it; Region and Size name none and show the server's
  // message instead.
  for (const request of Object.values(main))
    request.mockResolvedValue({ success: false, code: 'AccessDenied', error: 'Not for Ada' });
  await open();
  const unknown = 'UnknownNot for Ada';
  const denied = (permission: string) => `UnknownYou lack the permission ${permission}.`;
  // Without a Region there is no console address, hence "—". The cost shares its reading with the
  // size, so it says just "Unknown" and leaves the reason to the row above.
  expect(textsBeside('Region', 'Console', 'Size', 'Est. cost / mo', 'Versioning', 'Static website')).toEqual({
    Region: unknown,
    Console: '—',
    Size: unknown,
    'Est. cost / mo': 'Unknown',
    Versioning: denied('s3:GetBucketVersioning'),
    'Static website': denied('s3:GetBucketWebsite'),
  });
  expect(textsBeside(...settings)).toEqual({
    'Public access': denied('s3:GetBucketPublicAccessBlock'),
    'Bucket policy': denied('s3:GetBucketPolicy'),
    'ACL grants': denied('s3:GetBucketAcl'),
    Lifecycle: denied('s3:GetLifecycleConfiguration'),
    Replication: denied('s3:GetReplicationConfiguration'),
    Notifications: denied('s3:GetBucketNotification'),
    CORS: denied('s3:GetBucketCORS'),
  });
  // The tags have no label beside them, so their text is looked up through the section they stand
  // in.
  await expect
    .element(page.getByRole('region', { name: 'Tags' }))
    .toHaveTextContent(denied('s3:GetBucketTagging'));
  await expectAccessible();
  // Just versioning is answered now, and its own button must be enough to read it again. The reply
  // comes later than the click, hence the poll.
  main.getBucketVersioning.mockResolvedValue({ success: true, status: 'Enabled', mfaDelete: 'Disabled' });
  await page.getByRole('button', { name: 'Read versioning again' }).click();
  await expect.poll(() => textBeside('Versioning')).toBe('Enabled');
});

test('what others have changed meanwhile shows when it opens again', async () => {
  answerApi(main);
  // With an infinite staleTime, cached answers do not grow old by themselves. New text after
  // reopening therefore proves that opening the sheet reads again.
  const client = new QueryClient({ defaultOptions: { queries: { staleTime: Number.POSITIVE_INFINITY } } });
  const sheet = (isOpen: boolean) =>
    inWindow(
      <QueryClientProvider client={client}>
        <BucketPropertiesSheet bucketName="shop" isOpen={isOpen} onOpenChange={() => {}} />
      </QueryClientProvider>,
    );
  const { rerender } = await render(sheet(true));
  await expect.element(page.getByText('Loading…')).not.toBeInTheDocument();
  await rerender(sheet(false));
  // The closed sheet must be gone before the replies change; otherwise the next step would not be
  // a fresh opening.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  removeSettings();
  await rerender(sheet(true));
  // The cached answers may still stand there while the new ones are on their way, so the rows are
  // polled.
  await expect.poll(() => textsBeside(...settings)).toEqual(noSettings);
});

test('a compatible server has nothing of AWS, and its keys do not go there', async () => {
  credentialsStore.setState({ endpointUrl: 'https://nas.example' });
  // The website is on but comes without an address, so it must show as a plain pill. The check
  // below that no "Enabled" button exists relies on this.
  main.getBucketWebsite.mockResolvedValue({ success: true, config: { indexDocument: 'index.html' } });
  await open();
  expect(textsBeside('Region', 'Static website')).toEqual({
    Region: 'eu-west-1',
    'Static website': 'Enabled',
  });
  // The pattern has to match a whole text. The sentence "Size and cost are known for buckets at
  // AWS only." takes the place of these rows and is not caught by it.
  expect(page.getByText(/^(ARN|Console|Size|Est\. cost.*)$/).elements()).toEqual([]);
  expect(page.getByRole('button', { name: 'Enabled' }).elements()).toEqual([]);
  // It is not enough to hide the rows: the request itself must not be sent for a compatible
  // server.
  expect(main.getBucketCost).not.toHaveBeenCalled();
});

test('what a compatible server does not have is not supported, and what it has is shown', async () => {
  // The profile's claim and the server's answer are set against each other. ACL is claimed
  // unsupported and fails unclearly, replication is claimed unsupported but refused, and
  // notifications are claimed unsupported but answered.
  const unsupported = { status: 'unsupported' } as const;
  const capabilities = { acl: unsupported, replication: unsupported, notifications: unsupported };
  const profile = { label: 'NAS', capabilities } as Partial<CompatibleProfile> as CompatibleProfile;
  answerApi({ compatibleEndpointAnalyze: async () => ({ success: true, profile }) as never });
  credentialsStore.setState({ endpointUrl: 'https://nas.example' });
  const fail = (code: string) => ({ success: false, code, error: 'What?' }) as const;
  // These three codes mean "not supported" by themselves, since the profile says nothing about the
  // block, the policy or the lifecycle.
  main.getPublicAccessBlock.mockResolvedValue(fail('NotImplemented'));
  main.getBucketPolicy.mockResolvedValue(fail('MethodNotAllowed'));
  main.getBucketLifecycleConfiguration.mockResolvedValue(fail('HTTP_501'));
  // This server takes the next questions for others.
  main.getBucketAcl.mockResolvedValue(fail('InvalidResponse'));
  // The same unclear code as for the ACL, but without a claim in the profile to explain it, so
  // CORS stays "Unknown" with the server's message.
  main.getBucketCors.mockResolvedValue(fail('InvalidResponse'));
  // A refusal counts for more than the profile's claim: the row names the lacking permission and
  // does not say "Not supported".
  main.getBucketReplication.mockResolvedValue(fail('AccessDenied'));
  await open();
  // The profile comes from a request of its own, so rows may still change after the last
  // "Loading…" has gone.
  await expect
    .poll(() => textsBeside(...settings))
    .toEqual({
      'Public access': 'Blocking not supported',
      'Bucket policy': 'Not supported',
      'ACL grants': 'Not supported',
      Lifecycle: 'Not supported',
      Replication: 'UnknownYou lack the permission s3:GetReplicationConfiguration.',
      Notifications: '4 targets',
      CORS: 'UnknownWhat?',
    });
  await expectAccessible();

  // AWS answers so to an account that does not own the bucket.
  credentialsStore.setState({ endpointUrl: undefined });
  // The same MethodNotAllowed that meant "Not supported" on the compatible server is an unknown
  // with its message on AWS, and the open sheet must follow the change of endpoint.
  await expect.poll(() => textBeside('Bucket policy')).toBe('UnknownWhat?');
});

// An empty name leaves the content unmounted, so its hooks never run. The title falls back to "—",
// which keeps the dialog named.
test('without a bucket it is empty and asks for nothing', async () => {
  await open('');
  await expect.element(page.getByRole('dialog', { name: '—' })).toBeVisible();
  for (const request of Object.values(main)) expect(request).not.toHaveBeenCalled();
});
