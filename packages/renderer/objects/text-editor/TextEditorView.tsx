/*
 * Shows the editor for an object's text, with notices above it and the backup choice below. All
 * state lives in the `editor` that is passed in; the view only displays it and calls its methods.
 * After a conflict the user can first read the other version, which then appears in a second,
 * read-only editor beside their own. Either notice also offers to copy the text, so it can be
 * rescued when saving does not work.
 */
import { type ReactNode, Suspense, useId } from 'react';
import {
  Checkbox,
  InlineNotice,
  Label,
  LazyCodeEditor,
  NoticeButton,
  Skeleton,
  useCopyText,
} from '../../ui/index.ts';
import type { TextEditor } from './useTextEditor.ts';

const editorFrame = 'h-full overflow-hidden rounded-md border border-line-strong';

/** Where an object's text is edited, and what is in its way to be saved. */
export function TextEditorView({ editor }: { editor: TextEditor }) {
  const { text, eTag, fault, conflict, createBackup } = editor;
  const id = useId();
  // The user's editor keeps its place in the tree when the other version arrives: only a title and
  // a second column are added. It is therefore not mounted anew and keeps its own state. Both
  // editors and the checkbox are tied to `editor`, and while a save runs the text and the backup
  // choice cannot be changed.
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3">
      {conflict && <ConflictNotice editor={editor} />}
      {fault && (
        <InlineNotice variant="danger">
          {fault}
          <CopyTextButton text={text} />
        </InlineNotice>
      )}
      <div className="grid min-h-60 flex-1 auto-cols-fr grid-flow-col grid-rows-1 gap-3">
        <Suspense fallback={<Skeleton className="h-full" />}>
          <Titled title={conflict?.theirs && 'Your text'}>
            <LazyCodeEditor
              aria-label="Object text content"
              value={text}
              onChange={editor.change}
              readOnly={editor.isSaving}
              autoFocus
              isForCode
              className={editorFrame}
            />
          </Titled>
          {conflict?.theirs && (
            <Titled title="What is there now">
              <LazyCodeEditor
                aria-label="What is there now"
                value={conflict.theirs.text}
                readOnly
                isForCode
                className={editorFrame}
              />
            </Titled>
          )}
        </Suspense>
      </div>
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1 text-sm">
        <div className="flex items-center gap-2">
          <Checkbox
            id={id}
            checked={createBackup}
            disabled={editor.isSaving}
            onCheckedChange={(checked) => editor.setCreateBackup(checked === true)}
          />
          <Label htmlFor={id}>Create a hidden backup copy before save</Label>
        </div>
        <p className="select-text text-muted text-xs">Conflict guard: {eTag}</p>
      </div>
    </div>
  );
}

/**
 * Without a title the content takes the whole height. `min-h-0` lets it become smaller than its
 * text, so that a long text scrolls inside the editor instead of stretching the column.
 */
function Titled({ title, children }: { title: string | undefined; children: ReactNode }) {
  return (
    <div className="flex min-h-0 min-w-0 flex-col gap-1.5">
      {title && <p className="font-medium text-sm">{title}</p>}
      <div className="min-h-0 flex-1">{children}</div>
    </div>
  );
}

/** Leads on after somebody else has changed the object. */
function ConflictNotice({ editor }: { editor: TextEditor }) {
  // The notice has two steps. Until the other version has been read it offers to show it; after
  // that the button goes, and the message says that saving again replaces that version.
  const hasSeenTheirs = editor.conflict?.theirs !== undefined;
  return (
    <InlineNotice
      variant="warning"
      role="alert"
      title="Somebody else has changed this object since you opened it"
    >
      {hasSeenTheirs
        ? 'Your text is not saved yet. Take over what you need from theirs, then save again to replace it.'
        : 'Your text is not saved yet, and nothing was overwritten.'}
      <div className="flex gap-2">
        {!hasSeenTheirs && (
          <NoticeButton loading={editor.isReading} onClick={editor.readTheirs}>
            Show what is there now
          </NoticeButton>
        )}
        <CopyTextButton text={editor.text} />
      </div>
    </InlineNotice>
  );
}

/** For whoever goes on with the text elsewhere. */
function CopyTextButton({ text }: { text: string }) {
  // The text is copied as the editor holds it, with plain `\n` line ends, even if the object is
  // stored with `\r\n`.
  const copyText = useCopyText();
  const notices = {
    copied: { title: 'Copied', message: 'Your text is on the clipboard.' },
    failed: { message: 'Could not copy. Select and copy the text manually.' },
  };
  return <NoticeButton onClick={() => copyText(text, notices)}>Copy your text</NoticeButton>;
}
