/*
 * Runs the function requests of the window's api against a test AWS endpoint, from listing to
 * publishing. Before each test everything is erased and one unpublished function is created
 * through a separate client, so no test depends on another. The helpers `read` and `save` go
 * through the api as well, and turn a reply without success into a thrown error. What the api does
 * not show, such as the key-value store, is looked up with the separate client.
 */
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
const name = 'redirect';
/**
 * Is in no request of the window, so it shows whether saving code leaves the other settings alone.
 */
const KeyValueStoreAssociations = {
  Quantity: 1,
  Items: [{ KeyValueStoreARN: 'arn:aws:cloudfront::123456789012:key-value-store/a1' }],
};
const passOn = 'function handler(event) { return event.request; }';

let session: TestPublish;
let api: TestPublish['api'];
beforeEach(async () => {
  await aws.erase();
  session = new TestPublish(aws.credentials);
  api = session.api;
  await cloudFront.createFunction({
    Name: name,
    FunctionConfig: { Comment: 'mine', Runtime: 'cloudfront-js-2.0', KeyValueStoreAssociations },
    FunctionCode: new TextEncoder().encode(passOn),
  });
});
afterEach(() => session[Symbol.dispose]());

async function read() {
  const found = await api.zavuEdgeGetFunction({ name });
  if (!found.success) throw new Error(found.error);
  return found;
}
/**
 * Fetches the eTag afresh, so a save here does not fail because of an earlier one. Tests that need
 * an outdated eTag hold on to an old one.
 */
async function save(code: string) {
  const { eTag } = await read();
  const saved = await api.zavuEdgeUpdateFunction({ name, eTag, code, confirm: true });
  if (!saved.success) throw new Error(saved.error);
  return saved.eTag;
}

test('a function goes live once it has passed a test, and keeps its settings', async () => {
  expect(await api.zavuEdgeListFunctions()).toMatchObject({
    functions: [{ name, comment: 'mine', isPublished: false }],
  });
  const code = `function handler(event) { event.request.uri += 'index.html'; return event.request; }`;
  const eTag = await save(code);
  // Called twice with the same name and eTag: only the test in between makes the difference
  // between refusal and success.
  const publish = () => api.zavuEdgePublishFunction({ name, eTag, confirm: true });
  expect(await publish()).toMatchObject({ code: 'NotTested' });
  const tested = await api.zavuEdgeTestFunction({ name, eTag, path: 'docs/' });
  // The path `docs/` is sent as `/docs/`, to which the function adds `index.html`.
  expect(tested).toMatchObject({ success: true, output: expect.stringContaining('"/docs/index.html"') });
  expect(await publish()).toEqual({ success: true });
  expect(await read()).toMatchObject({ code, published: code });
  const { FunctionSummary } = await cloudFront.describeFunction({ Name: name });
  expect(FunctionSummary?.FunctionConfig).toMatchObject({ KeyValueStoreAssociations });
});

test('one that fails stays away from visitors, as does one that others have changed', async () => {
  // No distribution uses the function, so the test event is a visitor's request without a
  // `response`, and reading its `body` throws.
  const eTag = await save('function handler(event) { return event.response.body; }');
  const failed = await api.zavuEdgeTestFunction({ name, eTag, path: '/' });
  expect(failed).toMatchObject({ code: 'FunctionFailed', error: expect.stringContaining('body') });
  expect(await api.zavuEdgePublishFunction({ name, eTag, confirm: true })).toMatchObject({
    code: 'NotTested',
  });
  // This save gives the function a new eTag, which makes the one from the start of the test
  // outdated.
  await save(passOn);
  expect(await api.zavuEdgeUpdateFunction({ name, eTag, code: 'other', confirm: true })).toMatchObject({
    code: 'PreconditionFailed',
  });
  // The refused update must not have left its code behind.
  expect((await read()).code).toBe(passOn);
});

test('a lost answer is settled by looking', async () => {
  // Cuts off the answer to one PUT, the one that `save` sends. The eTag it returns must then come
  // from looking, and be the current one.
  aws.fault({ service: 'cloudfront', method: 'PUT' }, { cutReplyAfter: 0, times: 1 });
  const eTag = await save('function handler() {}');
  expect(await read()).toMatchObject({ code: 'function handler() {}', eTag });
});
