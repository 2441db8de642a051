/*
 * Renders the retrieval tab in a browser with an API of canned answers, and checks both what the
 * user sees and what is sent. Before each test the shared mocks are reset and the full set of
 * answers is installed; a test that needs others calls `answerApi` again with just those. The
 * review mock accepts by default, so the calls it received show which costs the user was asked
 * about.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, choose, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { RetrievalTab } from './RetrievalTab.tsx';

const success = true as const;
/**
 * The address that the default answers lead to. Expected calls spread it, so a request for another
 * Region, bucket or index fails the comparison.
 */
const index = { region: 'us-east-1', bucketName: 'embeddings', indexName: 'manuals' };
/**
 * Complete by its status, yet 3 of 12 documents failed: the case in which the tab has to say more
 * than Bedrock does.
 */
const job = { id: 'JOB1', status: 'COMPLETE', scanned: 12, added: 9, modified: 0, deleted: 0, failed: 3 };
const query = vi.fn<Api['zavuVectorsQuery']>();
const createIndex = vi.fn<Api['zavuVectorsCreateIndex']>();
const deleteIndex = vi.fn<Api['zavuVectorsDeleteIndex']>();

// The mocks live outside the tests, so without a reset the exact comparisons of `mock.calls` would
// also see the calls of earlier tests.
beforeEach(() => {
  review.mockReset().mockResolvedValue(true);
  createIndex.mockReset().mockResolvedValue({ success });
  deleteIndex.mockReset().mockResolvedValue({ success });
  query.mockReset().mockResolvedValue({
    success,
    distanceMetric: 'cosine',
    vectors: [
      { key: 'near', distance: 0.123456, metadata: { s3Uri: 's3://docs/a%20b.md' } },
      { key: 'far', distance: 0.5 },
    ],
  });
  answerApi({
    zavuGuardGet: async () => ({ success, profile: 'work', guard: { readOnly: false } }) as never,
    // On two pages.
    zavuVectorsListBuckets: async ({ nextToken }) => ({
      success,
      buckets: [{ name: nextToken ? 'pictures' : 'embeddings' }],
      nextToken: nextToken ? undefined : 'more',
    }),
    // The only index, named as in `index` above, so that the tests need not choose one before they
    // search or delete.
    zavuVectorsListIndexes: async () => ({ success, indexes: [{ name: 'manuals' }] }),
    // 5000 together with `hasMoreVectors` means that counting stopped early, which the page has to
    // write as "5,000 or more".
    zavuVectorsStats: async () => ({
      success,
      dimension: 3,
      distanceMetric: 'cosine',
      unfilterableKeys: ['text'],
      vectorCount: 5000,
      hasMoreVectors: true,
    }),
    // Two pages: the first answer carries a token, and a request with that token gets `second` and
    // no further token.
    zavuVectorsListVectors: async ({ nextToken }) => ({
      success,
      vectors: [{ key: nextToken ? 'second' : 'first', metadata: { page: 7 } }],
      nextToken: nextToken ? undefined : 'more',
    }),
    // The key `gone` stands for one that the index does not have: the request succeeds with an
    // empty list and does not fail.
    zavuVectorsGet: async ({ keys }) => ({
      success,
      vectors: keys.includes('gone') ? [] : [{ key: keys[0]!, metadata: { page: 7 }, values: [0.25, 1, 2] }],
    }),
    zavuVectorsQuery: query,
    // Storage is the count divided by 100,000, so that the cost test can tell the counts apart:
    // 5000 gives 0.05 and 2,000,000 gives 20. The default of 5000 holds when the request names no
    // count.
    zavuVectorsEstimateCost: async ({ vectorCount = 5000 }) => ({
      success,
      vectorCount,
      bytesPerVector: 4096,
      storagePerMonth: vectorCount / 1e5,
      queriesPerMonth: 0.025,
      writtenOnce: 0,
    }),
    zavuBedrockListKnowledgeBases: async () => ({
      success,
      knowledgeBases: [{ id: 'KB1', name: 'Manuals' }],
    }),
    zavuVectorsCreateIndex: createIndex,
    zavuVectorsDeleteIndex: deleteIndex,
    zavuBedrockListDataSources: async () => ({ success, dataSources: [{ id: 'DS1', name: 'Papers' }] }),
    zavuBedrockListIngestionJobs: async () => ({ success, ingestionJobs: [job] }),
    zavuBedrockGetIngestionJob: async () => ({ success, ingestionJob: job, failureReasons: ['Too large.'] }),
    zavuBedrockListDocuments: async () => ({
      success,
      documents: [{ id: 's3://docs/a.pdf', status: 'METADATA_UPDATE_FAILED' }],
    }),
  });
});

const open = () => render(inWindow(<RetrievalTab />));
/**
 * Names match exactly, since 'Create' would otherwise also find 'Create and read the folder'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('searches once as many values are typed as the index has, and the costs are accepted', async () => {
  await open();
  await expect
    .element(page.getByText('5,000 or more vectors · 3 dimensions · cosine distance'))
    .toBeVisible();
  await expectAccessible();
  await page.getByRole('button', { name: 'With a vector' }).click();
  const vector = page.getByLabelText('Query vector');
  // Two values against a dimension of 3: the text is well formed, so the message is about the
  // count.
  await vector.fill('0.5, 1');
  await expect.element(page.getByText('2 values entered; this index expects 3.')).toBeVisible();
  await expect.element(button('Search')).toBeDisabled();
  // The semicolon leaves `1; 2` as one entry, which is no number, so now the message is about the
  // format.
  await vector.fill('0.5, 1; 2');
  await expect
    .element(page.getByText('Enter a JSON array of numbers or comma-separated numbers.'))
    .toBeVisible();
  await vector.fill('0.5, 1, 2');
  await page.getByLabelText('Metadata filter (optional)').fill('{"page": 7}');
  await button('Search').click();

  // 0.123456 is shown with four decimals, and `a%20b.md` from the metadata appears decoded as `a
  // b.md`. The vector `far` has no metadata and gets the sentence about a missing source.
  await expect.element(page.getByText('distance 0.1235')).toBeVisible();
  await expect.element(button('Preview s3://docs/a b.md')).toBeVisible();
  await expect.element(page.getByText(/^No S3 source in this vector's metadata/).first()).toBeVisible();
  // Comparing the whole list of calls also proves that neither of the two wrong inputs sent a
  // query.
  expect(query.mock.calls).toEqual([[{ ...index, vector: [0.5, 1, 2], topK: 10, filter: { page: 7 } }]]);
  expect(review.mock.calls).toEqual([
    [
      {
        operation: 's3-vector-raw-query',
        region: 'us-east-1',
        resource: 'embeddings/manuals',
        usage: { requestCount: 1 },
      },
    ],
  ]);
});

test('asks in words with the model that the user picks once, unless a knowledge base tells it', async () => {
  const ask = vi.fn<Api['zavuVectorsQueryText']>(async () => ({
    success,
    distanceMetric: 'cosine',
    vectors: [
      {
        key: 'f81d4fae',
        distance: 0.25,
        metadata: {
          AMAZON_BEDROCK_TEXT: 'Close the valve first.',
          'x-amz-bedrock-kb-source-uri': 's3://docs/pump 7.md',
        },
      },
    ],
  }));
  // No text model makes vectors of 3 dimensions, so this index has 1024, which both Cohere Embed
  // English v3 and Titan Text Embeddings V2 can fill.
  const stats = { dimension: 1024, distanceMetric: 'cosine', unfilterableKeys: [], hasMoreVectors: false };
  // The answer below reads this variable anew at each request, so changing it and pressing Refresh
  // is enough to change what the knowledge base tells.
  let embeddingModelArn: string | undefined;
  answerApi({
    zavuVectorsQueryText: ask,
    zavuVectorsStats: async () => ({ success, ...stats }),
    zavuBedrockListKnowledgeBases: async () => ({
      success,
      knowledgeBases: [{ id: 'KB1', name: 'Manuals', embeddingModelArn }],
    }),
  });
  await open();
  await button('In your words').click();
  const question = page.getByLabelText('What are you looking for?');
  await question.fill('How is it opened?');
  // An emptied filter must arrive as `undefined` in the request, not as an empty string.
  await page.getByLabelText('Metadata filter (optional)').fill('');
  // There is a question but no model yet, so the search has to wait.
  await expect.element(button('Search')).toBeDisabled();
  await choose('Model that has made its vectors', 'Cohere Embed English');
  await question.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Close the valve first.')).toBeVisible();
  await expect.element(button('Preview s3://docs/pump 7.md')).toBeVisible();
  expect(ask.mock.calls).toEqual([
    [
      {
        ...index,
        text: 'How is it opened?',
        modelId: 'cohere.embed-english-v3',
        topK: 10,
        filter: undefined,
      },
    ],
  ]);
  // The review counts the characters of the question: "How is it opened?" has 17, with its spaces
  // and the question mark.
  expect(review).toHaveBeenLastCalledWith(
    expect.objectContaining({ operation: 's3-vector-query', usage: { textCharacters: 17 } }),
  );

  // A model the page knows by its ARN is shown by its readable name, in place of the choice made
  // by hand.
  embeddingModelArn = 'arn:aws:bedrock:us-east-1::foundation-model/amazon.titan-embed-text-v2:0';
  await button('Refresh').click();
  await expect
    .element(page.getByText(/^Manuals fills this index with Titan Text Embeddings V2/))
    .toBeVisible();
  // For a model the page does not know it shows the bare id and blocks the search, even though a
  // model had been picked before.
  embeddingModelArn = 'arn:aws:bedrock:us-east-1::foundation-model/other.model';
  await button('Refresh').click();
  await expect.element(page.getByText(/Manuals fills it with other.model/)).toBeVisible();
  await expect.element(button('Search')).toBeDisabled();
});

test('makes an index of what cannot be changed later', async () => {
  await open();
  await button('New index').click();
  await expect.element(page.getByText('All of this is fixed for ever')).toBeVisible();
  const form = page.getByRole('form', { name: 'New index' });
  // The capital letter breaks the naming rule. The single call expected at the end shows that this
  // first try sent nothing.
  await form.getByLabelText('Name').fill('Cats');
  await button('Create').click();
  await expect.element(page.getByText(/^Use 3 to 63 small letters/)).toBeVisible();
  await expectAccessible();
  await form.getByLabelText('Name').fill('cats');
  await page.getByLabelText('Dimensions').fill('256');
  // The blank entry between the commas must be dropped and the spaces trimmed, which leaves `text`
  // and `summary`.
  await page.getByLabelText('Metadata that no filter asks for').fill('text, , summary');
  await button('Create').click();
  await expect.element(page.getByText("Index 'cats' created")).toBeVisible();
  expect(createIndex.mock.calls).toEqual([
    [
      {
        ...index,
        indexName: 'cats',
        dimension: 256,
        distanceMetric: 'cosine',
        unfilterableKeys: ['text', 'summary'],
        confirm: true,
      },
    ],
  ]);
});

test('an index is deleted once its name was typed, under the eyes of who needs it', async () => {
  await open();
  await page.getByRole('group', { name: 'manuals' }).getByRole('button', { name: 'Delete…' }).click();
  const dialog = page.getByRole('dialog');
  await expect.element(dialog.getByText('Manuals would find nothing any more')).toBeVisible();
  await expect.element(dialog.getByText(/5,000 or more vectors/)).toBeVisible();
  const confirm = dialog.getByRole('button', { name: 'Delete' });
  // Until the name has been typed, the button stays locked.
  await expect.element(confirm).toBeDisabled();
  await dialog.getByLabelText('Type manuals to confirm').fill('manuals');
  await confirm.click();
  await expect.element(dialog).not.toBeInTheDocument();
  expect(deleteIndex.mock.calls).toEqual([[{ ...index, confirm: true }]]);
});

test('shows the vectors page by page, and any that is looked up', async () => {
  await open();
  await button('Load more vectors').click();
  // `second` comes with the second page only, so finding it proves that the token was sent. Its
  // values are in the answer of `zavuVectorsGet`, not in that of the list.
  await page.getByRole('list', { name: 'Vectors' }).getByRole('button', { name: 'second' }).click();
  await expect.element(page.getByText('0.25, 1, 2')).toBeVisible();
  await page.getByLabelText('Look up a key').fill('gone');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('The index has no such vector')).toBeVisible();
});

test('tells what the index costs, also with more vectors than were counted', async () => {
  await open();
  const costs = page.getByRole('region', { name: 'Vector cost lens' });
  // This is the storage of the 5000 vectors from the statistics; the number typed next replaces
  // that count.
  await expect.element(costs.getByText('$0.05', { exact: true })).toBeVisible();
  await costs.getByLabelText('Vectors').fill('2000000');
  await expect.element(costs.getByText('$20.00', { exact: true })).toBeVisible();
});

test('a file is imported as a whole, or its wrong lines are named', async () => {
  const found = { path: '/home/ada/pumps.jsonl', bytes: 2048, vectorCount: 12, faultCount: 0, faults: [] };
  const faults = [{ line: 7, reason: 'It is not JSON.' }];
  // Taken from the front, one for each press of the button: first the file with faults, then the
  // good one. `faultCount` is 30 while only one fault is listed, so the page must show the count
  // and not the length of the list.
  const files = [{ ...found, faultCount: 30, faults }, found];
  // Stays open until the test resolves it, which holds the import in progress long enough to look
  // at its progress text.
  const imported = Promise.withResolvers<{ success: true; vectorCount: number }>();
  const importVectors = vi.fn<Api['zavuVectorsImport']>(() => imported.promise);
  // Replaced by the callback that the page subscribes with, so that the test can send progress
  // itself.
  let tell: Parameters<Api['onBulkProgress']>[0] = () => {};
  answerApi({
    zavuVectorsChooseImportFile: async () => ({ success, file: files.shift()! }),
    zavuVectorsImport: importVectors,
    onBulkProgress(callback) {
      tell = callback;
      return () => {};
    },
  });
  await open();
  const panel = page.getByRole('region', { name: 'File to import' });
  await button('Choose a file to import…').click();
  await expect.element(panel.getByText('30 lines are wrong, so nothing is imported')).toBeVisible();
  await expect.element(panel.getByText('Line 7: It is not JSON.')).toBeVisible();
  await expectAccessible();
  await expect.element(button('Import 12 vectors')).not.toBeInTheDocument();

  await button('Choose a file to import…').click();
  await button('Import 12 vectors').click();
  await expect.poll(() => importVectors.mock.calls.length).toBe(1);
  // The page makes up `runId`, so it is taken out before the comparison and used below to address
  // the progress to this very run.
  const [{ runId, ...asked }] = importVectors.mock.calls[0]!;
  expect(asked).toEqual({ ...index, path: found.path, confirm: true });
  expect(review).toHaveBeenLastCalledWith(
    expect.objectContaining({ operation: 's3-vector-import', usage: { objectCount: 12, bytes: 2048 } }),
  );
  tell({ runId: runId!, done: 5 });
  await expect.element(page.getByText('Imported 5 vectors of 12')).toBeVisible();
  // Only now does the import end. The total must then show, and the panel of the file must go.
  imported.resolve({ success, vectorCount: 12 });
  await expect.element(page.getByText('12 vectors in manuals')).toBeVisible();
  await expect.element(panel).not.toBeInTheDocument();
});

test('a knowledge base is made of the open folder, and asks for what is missing', async () => {
  // The answer is a failure on purpose: its error text has to reach the user.
  const create = vi.fn<Api['zavuBedrockCreateFromPrefix']>(async () => ({
    success: false,
    error: 'Not made: ingestion. No.',
  }));
  const roles = [{ name: 'reader', arn: 'arn:aws:iam::123456789012:role/reader' }];
  answerApi({
    zavuBedrockListRoles: async () => ({ success, roles }),
    zavuBedrockCreateFromPrefix: create,
  });
  // The open folder fills the form: `Pump papers/` stays as it is for the prefix and becomes
  // `Pump-papers` for the name.
  await render(inWindow(<RetrievalTab selectedBucket="manuals" currentPath="Pump papers/" />));
  const make = button('Create and read the folder');
  // The box is enabled once the roles have arrived; pressing earlier could test the loading state
  // and not the missing role.
  await expect.element(page.getByRole('combobox', { name: 'Role for Bedrock' })).toBeEnabled();
  await make.click();
  await expect.element(page.getByText('Bedrock needs a role to read the folder with.')).toBeVisible();
  await choose('Role for Bedrock', 'reader');
  await make.click();
  await expect.element(page.getByText('Not made: ingestion. No.').first()).toBeVisible();
  // One call for two presses: the first, without a role, was stopped in the form.
  expect(create.mock.calls).toEqual([
    [
      {
        name: 'Pump-papers',
        bucketName: 'manuals',
        prefix: 'Pump papers/',
        roleArn: roles[0]!.arn,
        modelId: 'amazon.titan-embed-text-v2:0',
        vectorBucketName: 'knowledge-bases',
        confirm: true,
      },
    ],
  ]);
});

test('shows what a knowledge base has learned, and why some is missing', async () => {
  await open();
  await expect.element(page.getByText('12 documents scanned · 9 added · 3 failed')).toBeVisible();
  // Bedrock calls it complete.
  await expect.element(page.getByText('incomplete')).toBeVisible();
  await expect.element(page.getByText('Too large.')).toBeVisible();
  // After Refresh the list holds KB2 and no longer KB1, so the tab has to move on from a knowledge
  // base that has vanished.
  answerApi({
    zavuBedrockListKnowledgeBases: async () => ({
      success,
      knowledgeBases: [{ id: 'KB2', name: 'New one' }],
    }),
  });
  await button('Refresh').click();
  await expect.element(button('New one')).toBeVisible();
  await button('Documents').click();
  // The cell shows METADATA_UPDATE_FAILED in small letters with spaces.
  await expect.element(page.getByRole('cell', { name: 'metadata update failed' })).toBeVisible();
});

test.each([
  ['zavuVectorsListBuckets', 'the vector buckets'],
  ['zavuVectorsListIndexes', 'the indexes'],
  ['zavuVectorsListVectors', 'the vectors'],
  ['zavuBedrockListKnowledgeBases', 'the knowledge bases'],
  ['zavuBedrockListDataSources', 'the data sources'],
  ['zavuBedrockListIngestionJobs', 'the ingestions'],
  ['zavuBedrockListDocuments', 'the documents'],
] as const)('a list that may not be read says so: %s', async (request, what) => {
  // The computed key replaces one answer for each row of the table, so the other panels still load
  // and the message can come only from the list under test.
  answerApi({ [request]: async () => ({ success: false, error: 'No.', code: 'AccessDeniedException' }) });
  await open();
  // Documents are requested only once their button is pressed; the other lists load with the tab.
  if (request === 'zavuBedrockListDocuments') await button('Documents').click();
  await expect.element(page.getByText(`You are not allowed to read ${what}`)).toBeVisible();
});
