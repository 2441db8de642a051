import { prettyJson } from '../editing/prettyJson.ts';
import { useAccessEditor } from '../editing/useAccessEditor.ts';

type Refetch = Parameters<typeof useAccessEditor<{ policy: string | null }, string>>[0]['refetch'];

/** Edits the policy of a bucket, once that was read. A bucket without one has an empty text. */
export function usePolicyEditor(bucketName: string, data: { policy: string | null }, refetch: Refetch) {
  return useAccessEditor({
    setting: 'policy',
    bucketName,
    data,
    refetch,
    toValue: ({ policy }) => prettyJson(policy ?? ''),
    describe: (text) => text,
  });
}
