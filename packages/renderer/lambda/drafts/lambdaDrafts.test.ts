/*
 * Checks the keeping of handler drafts against a storage in memory: how many stay, which one is
 * found for a bucket, what becomes of damaged data, and that a refused draft changes nothing.
 * Drafts are told apart by their project and ordered by the minute in updatedAt.
 */
import { expect, test } from 'vitest';
import { lambdaBuilderDefaults } from '../form/lambdaBuilderForm.ts';
import { toLambdaProject } from '../project/lambdaProject.ts';
import { findLambdaDraftForBucket, readLambdaDrafts, saveLambdaDraft } from './lambdaDrafts.ts';

/**
 * Holds a single text whatever the key, which is enough as all drafts share one entry.
 */
function storageWith(text: string | null = null) {
  let stored = text;
  const setItem = (_: string, next: string) => {
    stored = next;
  };
  return { getItem: () => stored, setItem };
}

const draft = (functionName: string, minute: number, bucketName = 'photos') => ({
  project: toLambdaProject({ ...lambdaBuilderDefaults(), functionName, bucketName }),
  updatedAt: `2027-01-02T03:${String(minute).padStart(2, '0')}:00.000Z`,
});
const namesOf = (storage: Pick<Storage, 'getItem'>) =>
  readLambdaDrafts(storage).map(({ project }) => project.function.name);

test('the newest drafts are kept, one of each function', () => {
  const storage = storageWith();
  // Minutes 0 to 20 make 21 drafts, one more than are kept, so the oldest, f0, has to go.
  for (let minute = 0; minute < 21; minute++) saveLambdaDraft(storage, draft(`f${minute}`, minute));
  expect(namesOf(storage)).toHaveLength(20);
  expect(namesOf(storage)).not.toContain('f0');
  // f5 is replaced, not added, and as the newest it is the first found for the bucket.
  saveLambdaDraft(storage, { ...draft('f5', 30), editedCode: 'mine' });
  expect(namesOf(storage)).toHaveLength(20);
  expect(findLambdaDraftForBucket(storage, 'photos')).toMatchObject({ editedCode: 'mine' });
  expect(findLambdaDraftForBucket(storage, 'scans')).toBeUndefined();
});

test('what is no draft is left out, and gone with the next one', () => {
  const [one, other] = [draft('one', 1), draft('other', 2)];
  // Another schema version, no date, a date that cannot be parsed, and null: each spoils one
  // entry, and only the last is a draft.
  const damaged = [
    { ...one, project: { ...one.project, schemaVersion: 2 } },
    { project: one.project },
    { ...one, updatedAt: 'yesterday' },
    null,
    other,
  ];
  expect(namesOf(storageWith(JSON.stringify(damaged)))).toEqual(['other']);
  for (const text of ['{', '{}', '']) {
    const storage = storageWith(text);
    expect(namesOf(storage)).toEqual([]);
    saveLambdaDraft(storage, one);
    expect(namesOf(storage)).toEqual(['one']);
  }
});

test('drafts leave room for what else the window keeps', () => {
  const storage = storageWith();
  const long = (name: string, minute: number) => ({
    ...draft(name, minute),
    editedCode: 'x'.repeat(1_900_000),
  });
  saveLambdaDraft(storage, long('one', 1));
  saveLambdaDraft(storage, long('two', 2));
  // Two drafts come to about 3.8 million characters, a third would make 5.7 million, above the
  // limit of 4 million. The error comes before anything is written.
  expect(() => saveLambdaDraft(storage, long('three', 3))).toThrow('too long');
  expect(namesOf(storage)).toEqual(['two', 'one']);
});
