import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useStore } from 'zustand';
import { replaceSeen } from '../../bucket-settings/index.ts';
import { connectionKey, useConnectionKey } from '../../connections/index.ts';
import { type AccessEdit, type AccessSetting, accessEditsStore, accessSettings } from '../../window/index.ts';
import type { ReadSetting } from './readSetting.ts';

interface Edited<Data, Value> extends ReadSetting<Data> {
  setting: AccessSetting;
  /** What the user edits of it: texts, numbers and flags. */
  toValue: (data: Data) => Value;
  /** Tells the user what it says, line by line. */
  describe: (value: Value) => string;
}

/**
 * Edits a setting that says who may reach a bucket. What is not saved stays for this bucket on this connection, whichever
 * of the editors shows it, until the user lets it go.
 */
export function useAccessEditor<Data, Value>({
  setting,
  bucketName,
  data,
  refetch,
  toValue,
  describe,
}: Edited<Data, Value>) {
  const { connection } = useConnectionKey();
  const queryClient = useQueryClient();
  const isThis = (edit: AccessEdit) =>
    edit.setting === setting && edit.bucketName === bucketName && edit.connection === connection;
  const edit = useStore(accessEditsStore, ({ edits }) => edits.find(isThis));
  const found = toValue(data);
  const seen = edit ? (edit.seen as Value) : found;
  const keep = (next: { value: Value; seen: Value } | undefined) =>
    accessEditsStore.setState(({ edits }) => {
      const others = edits.filter((other) => !isThis(other));
      return { edits: next ? [...others, { setting, bucketName, connection, ...next }] : others };
    });

  return {
    value: edit ? (edit.value as Value) : found,
    /** What the bucket had when the user began. */
    seen,
    isDirty: edit !== undefined,
    change: (value: Value) => keep(isSame(value, seen) ? undefined : { value, seen }),
    discard: () => keep(undefined),
    /**
     * Sends a change of what the user has seen, and reads what came of it. Where others have changed the setting meanwhile,
     * it shows what they made of it, and asks before that is lost. Answers whether the change was made.
     */
    async replace(send: (seen: Value) => Promise<unknown>): Promise<boolean> {
      accessEditsStore.setState(({ saving }) => ({ saving: [...saving, edit] }));
      try {
        const isMade = await replaceSeen({
          name: `${accessSettings[setting]} of ${visibleName(bucketName)}`,
          seen,
          send,
          async readAgain(error) {
            const now = await refetch();
            if (!now.data || now.isError || connectionKey() !== connection) throw now.error ?? error;
            return toValue(now.data);
          },
          describe,
        });
        if (!isMade) return false;
        const now = await refetch({ cancelRefetch: false });
        const isStillHere = connectionKey() === connection;
        const current = accessEditsStore.getState().edits.find(isThis);
        if (current && current === edit) keep(undefined);
        else if (current && isStillHere && now.data && !now.isError)
          // What was typed since is a change of what the bucket has now.
          keep({ value: current.value as Value, seen: toValue(now.data) });
        // What was read before the change would pass for what the bucket has.
        if (isStillHere && now.data && now.isError)
          void queryClient.resetQueries({ predicate: ({ state }) => state.data === now.data });
        return true;
      } finally {
        accessEditsStore.setState(({ saving }) => ({ saving: saving.toSpliced(saving.indexOf(edit), 1) }));
      }
    },
  };
}

function isSame(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
