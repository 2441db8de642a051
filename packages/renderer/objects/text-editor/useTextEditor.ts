import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useEffect, useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useConnectionKey } from '../../connections/index.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { withLineEndsOf, withPlainLineEnds } from '../../text/lineEnds.ts';
import { useToast } from '../../ui/index.ts';
import { useReadOnlyRefusal } from '../../workbench/index.ts';
import {
  confirmDiscardTexts,
  type OpenedText,
  quotedName,
  textEditsStore,
  type UnsavedText,
} from './textEdits.ts';
import { useSaveText } from './useSaveText.ts';

const notEditable = 'This object cannot be edited as text.';

export type TextEditor = ReturnType<typeof useTextEditor>;

/** Edits an object as text. What is typed stays until it is saved, or the user lets it go. */
export function useTextEditor(object: ObjectAddress) {
  const { push } = useToast();
  const { connection } = useConnectionKey();
  const refusal = useReadOnlyRefusal();
  const read = useChange({
    request: (address: ObjectAddress) => api.tier4GetObjectTextContent(address),
    reason: notEditable,
  });
  const save = useSaveText();

  const isThis = (edit: UnsavedText) =>
    edit.key === object.key && edit.bucketName === object.bucketName && edit.connection === connection;
  const edit = useStore(textEditsStore, ({ edits }) => edits.find(isThis));
  const [opened, setOpened] = useState(edit?.opened);
  const original = useMemo(() => opened && withPlainLineEnds(opened.text), [opened]);
  const [createBackup, setCreateBackup] = useState(true);
  const [fault, setFault] = useState<string>();
  /** Somebody else has changed the object since it was opened; `theirs` once that was read. */
  const [conflict, setConflict] = useState<{ theirs?: OpenedText }>();
  /** What the user has seen of the object last. Only this may be replaced. */
  const seen = conflict?.theirs ?? opened;
  const text = edit?.text ?? original ?? '';
  const canSave = edit !== undefined || conflict !== undefined;

  const change = (text: string) => {
    if (!opened) return;
    const changed = text === original ? [] : [{ ...object, connection, opened, text }];
    textEditsStore.setState(({ edits }) => ({
      edits: [...edits.filter((other) => !isThis(other)), ...changed],
    }));
  };
  const end = () => {
    // What was typed since in another dialog is not saved yet.
    textEditsStore.setState(({ edits }) => ({ edits: edits.filter((other) => other !== edit) }));
    setOpened(undefined);
    setConflict(undefined);
    setFault(undefined);
  };
  const { tellOfKept } = useSteady({
    tellOfKept() {
      if (!edit) return;
      const message = `What you have changed in ${quotedName(edit)} is there again when you open its preview.`;
      push({ title: 'Not saved yet', message });
    },
  });
  // The dialog goes without being closed when another tool takes its place.
  useEffect(() => tellOfKept, [tellOfKept]);

  /** Reads what the object has now. */
  const reading = useSingleFlight(async (show: (now: OpenedText) => void) => {
    setFault(undefined);
    try {
      const { text, contentType, eTag, notEditable: reason } = await read(object);
      if (reason) setFault(reason);
      else show({ text: await text.text(), contentType, eTag });
    } catch (error) {
      setFault(messageOf(error, notEditable));
    }
  });

  const saving = useSingleFlight(async () => {
    if (!opened || !seen || !canSave) return;
    setFault(undefined);
    try {
      const { backupKey, warning } = await save({
        ...object,
        content: withLineEndsOf(opened.text, text),
        expectedETag: seen.eTag,
        contentType: seen.contentType,
        createBackup,
      });
      push({
        variant: warning ? 'warning' : 'success',
        title: 'Object saved',
        message: [backupKey ? `Backup: ${backupKey}` : 'Conflict-safe save completed.', warning]
          .filter(Boolean)
          .join('\n'),
        ...(warning && { duration: 600_000 }),
      });
      end();
    } catch (error) {
      if (error instanceof ReviewDeclined) return;
      if (error instanceof RequestFailure && error.code === 'EDIT_CONFLICT') setConflict({});
      else setFault(messageOf(error, 'Save failed'));
    }
  });

  return {
    isOpen: opened !== undefined,
    text,
    eTag: seen?.eTag,
    change,
    canSave,
    createBackup,
    setCreateBackup,
    fault,
    conflict,
    isReading: reading.isPending,
    isSaving: saving.isPending,
    open: () => (refusal ? push(refusal) : reading.run(setOpened)),
    save: saving.run,
    readTheirs: () => reading.run((theirs) => setConflict({ theirs })),
    /** Ends editing, after a question if something would be lost. Answers whether it has. */
    async leave(): Promise<boolean> {
      if (saving.isPending || !(await confirmDiscardTexts(isThis))) return false;
      end();
      return true;
    },
  };
}
