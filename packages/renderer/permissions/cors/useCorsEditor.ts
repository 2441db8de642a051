import type { CorsRule } from '@corvane/bridge/permissions/cors.ts';
import type { ToastRequest } from '../../ui/index.ts';
import { useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { useAccessChange } from '../editing/useAccessChange.ts';
import { useAccessEditor } from '../editing/useAccessEditor.ts';
import { useDeleteBucketCors, usePutBucketCors } from './bucketCorsChanges.ts';
import { corsFault } from './corsFault.ts';

interface CorsData {
  rules: CorsRule[];
}

/** What was read of a bucket, and how that is done again. */
export interface ReadCors {
  bucketName: string;
  data: CorsData;
  refetch: Parameters<typeof useAccessEditor<CorsData, string>>[0]['refetch'];
}

interface Edited extends ReadCors {
  /** How the user is told what came of a change. */
  texts: { saved: ToastRequest; deleted: ToastRequest; saveFailed: string; deleteFailed: string };
  /** Called once the rules were saved or deleted. */
  onChanged?: () => void;
}

/** For saving and for deleting them. */
const permission = 's3:PutBucketCORS';

/** Edits the CORS rules of a bucket as the text of a list, once they were read. */
export function useCorsEditor({ texts, onChanged, ...read }: Edited) {
  const { bucketName, data } = read;
  const { value: text, ...editor } = useAccessEditor<CorsData, string>({
    ...read,
    setting: 'cors',
    toValue: ({ rules }) => JSON.stringify(rules, null, 2),
    describe: (rules) => rules,
  });
  const put = usePutBucketCors();
  const remove = useDeleteBucketCors();
  const change = async (send: (seen: CorsRule[]) => Promise<unknown>, outcome: ToastRequest) => {
    clearProblem();
    if (!(await editor.replace((seen) => send(JSON.parse(seen))))) return;
    onChanged?.();
    return outcome;
  };
  const saving = useAccessChange(
    () => change((seen) => put({ bucketName, rules: JSON.parse(text), seen }), texts.saved),
    { title: texts.saveFailed, permission },
  );
  const deleting = useAccessChange(() => change((seen) => remove({ bucketName, seen }), texts.deleted), {
    title: texts.deleteFailed,
    permission,
  });
  const clearProblem = () => {
    saving.clearProblem();
    deleting.clearProblem();
  };
  const fault = corsFault(text);
  const hasRules = data.rules.length > 0;
  return {
    text,
    change: editor.change,
    isDirty: editor.isDirty,
    discard: editor.discard,
    hasRules,
    isReadOnly: useReadOnlyProfileGuard(),
    fault,
    /** S3 takes no empty list in place of what it has. */
    isEmptied: hasRules && !fault && JSON.parse(text).length === 0,
    save: saving.run,
    isSaving: saving.isPending,
    remove: deleting.run,
    isDeleting: deleting.isPending,
    /** Why the last change was not made. */
    problem: saving.problem || deleting.problem,
    clearProblem,
  };
}
