import { expect, test } from 'vitest';
import { tools } from './tools.ts';
import { featureCatalog } from './window/index.ts';

test('every tool has its own id, by which the catalogue knows it', () => {
  const ids = tools.map(({ id }) => id);
  expect(ids).toContain('object-rename');
  expect(ids.filter((id, index) => ids.indexOf(id) !== index)).toEqual([]);
  const known = featureCatalog.flatMap(({ id, target }) => [
    id,
    'tool' in target ? target.tool : 'action' in target && target.action,
  ]);
  expect(ids.filter((id) => !known.includes(id))).toEqual([]);
});
