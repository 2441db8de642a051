import type { CorsRule } from '@corvane/bridge/permissions/cors.ts';
import type { ReadSetting } from '../editing/readSetting.ts';
import { useAccessEditor } from '../editing/useAccessEditor.ts';
import { type ChangeTexts, useTextSetting } from '../editing/useTextSetting.ts';
import { useDeleteBucketCors, usePutBucketCors } from './bucketCorsChanges.ts';
import { corsFault } from './corsFault.ts';

export type ReadCors = ReadSetting<{ rules: CorsRule[] }>;

interface Edited extends ReadCors {
  texts: ChangeTexts;
  /** Called once the rules were saved or deleted. */
  onChanged?: () => void;
}

/** Edits the CORS rules of a bucket as the text of a list, once they were read. */
export function useCorsEditor({ texts, onChanged, ...read }: Edited) {
  const { bucketName, data } = read;
  const editor = useAccessEditor({
    ...read,
    setting: 'cors',
    toValue: ({ rules }) => JSON.stringify(rules, null, 2),
    describe: (rules) => rules,
  });
  const text = editor.value;
  const put = usePutBucketCors();
  const remove = useDeleteBucketCors();
  const changes = useTextSetting({
    editor,
    texts,
    onChanged,
    put: (seen) => put({ bucketName, rules: JSON.parse(text), seen: JSON.parse(seen) }),
    remove: (seen) => remove({ bucketName, seen: JSON.parse(seen) }),
    permissions: { put: 's3:PutBucketCORS', remove: 's3:PutBucketCORS' },
  });
  const fault = corsFault(text);
  const hasRules = data.rules.length > 0;
  return {
    ...changes,
    hasRules,
    fault,
    /** S3 takes no empty list in place of what it has. */
    isEmptied: hasRules && !fault && JSON.parse(text).length === 0,
  };
}
