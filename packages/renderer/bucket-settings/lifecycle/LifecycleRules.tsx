/*
 * Holds what the user is doing with a bucket's lifecycle rules: the draft in the editor, the
 * change under review and whether it is being saved. Editing fills the draft, and submitting it
 * opens a review; a removal goes to the review directly and leaves the draft alone. Once saved,
 * the review closes and the list stays disabled until the rules have been read again.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { ArchiveRestore } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { useSteady } from '../../hooks/useSteady.ts';
import { askToConfirm } from '../../ui/index.ts';
import { AddButton } from '../setting/AddButton.tsx';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { SettingList } from '../setting/SettingList.tsx';
import { ChangeReview } from './ChangeReview.tsx';
import { beginDraft, type RuleDraft, RuleEditor } from './editor/RuleEditor.tsx';
import { emptyRuleForm, type RuleForm, toRuleForm } from './editor/ruleForm.ts';
import { RuleList } from './list/RuleList.tsx';
import { RuleTemplatesMenu } from './list/RuleTemplatesMenu.tsx';
import { findRule, type RuleChange } from './ruleChange.ts';

interface Props {
  bucketName: string;
  /** As they were read last. */
  rules: readonly LifecycleRule[];
  /** They are being read again. */
  isReading: boolean;
}

/** The rules of a bucket, below them the editor for one, and below that the review of a change. */
export function LifecycleRules({ bucketName, rules, isReading }: Props) {
  const [draft, setDraft] = useKeptEdits<RuleDraft>('lifecycle-rule', { bucketName });
  const [change, setChange] = useState<RuleChange>();
  const [isSaving, setSaving] = useState(false);
  // The array of rules that the last save began with. The list stays disabled while `rules` is
  // still this very array and a reading runs; it opens again when new rules come or the reading
  // ends.
  const [replaced, setReplaced] = useState<readonly LifecycleRule[]>();
  /** Counts how often the editor was opened: it begins anew each time. */
  const [opening, setOpening] = useState(0);
  /** What had the focus before the review opened. */
  const reviewOpener = useRef<Element>(null);

  // Passing undefined closes the editor. A review of a removal has no `to` and stays open.
  const changeDraft = (next: RuleDraft | undefined) => {
    setDraft(next);
    // What is reviewed is what the editor shows.
    if (change?.to) setChange(undefined);
  };
  const openEditor = async (form: RuleForm, edited?: LifecycleRule) => {
    // Compares objects, not contents: beginDraft uses one form for both, and each change in the
    // editor makes a new one. A letter typed and deleted again thus still counts as typed.
    const isTyped = draft && draft.form !== draft.begun;
    if (isTyped && !(await askToConfirm(discardQuestion))) return;
    changeDraft(beginDraft(form, edited));
    setOpening((count) => count + 1);
  };
  const openReview = (wanted: RuleChange) => {
    // Has to be noted before the review is drawn, as the focus may move then. closeReview gives it
    // back when the user cancels.
    reviewOpener.current = document.activeElement;
    setChange(wanted);
  };
  const closeReview = () => {
    setChange(undefined);
    (reviewOpener.current as HTMLElement | null)?.focus();
  };
  const { edit, remove } = useSteady({
    edit: (rule: LifecycleRule) => openEditor(toRuleForm(rule), rule),
    remove: (rule: LifecycleRule) => openReview({ from: rule }),
  });

  // Stays -1 with no draft, with a draft for a new rule, and where the edited rule is no longer
  // found among the rules.
  const editedAt = useMemo(
    () => (draft?.edited ? findRule(rules, draft.edited) : -1),
    [rules, draft?.edited],
  );
  return (
    <SettingChanges>
      {/* Until the new rules are there, the next change would begin with the old ones. */}
      <fieldset disabled={isSaving || (isReading && rules === replaced)} className="contents">
        <SettingList
          title="Lifecycle Rules"
          count={rules.length}
          actions={
            <>
              <RuleTemplatesMenu onPick={openEditor} />
              <AddButton onClick={() => openEditor(emptyRuleForm)}>Add Rule</AddButton>
            </>
          }
          icon={ArchiveRestore}
          nothing="No lifecycle rules configured."
          form={
            draft && (
              <RuleEditor
                key={opening}
                draft={draft}
                rules={rules}
                onDraft={changeDraft}
                onSubmit={openReview}
                onCancel={() => changeDraft(undefined)}
              />
            )
          }
        >
          <RuleList rules={rules} editedAt={editedAt} onEdit={edit} onRemove={remove} />
        </SettingList>
      </fieldset>
      {change && (
        <div className="grid gap-3">
          <ChangeReview
            bucketName={bucketName}
            rules={rules}
            change={change}
            isSaving={isSaving}
            onSaving={setSaving}
            onSaved={() => {
              setReplaced(rules);
              setChange(undefined);
              // A saved addition or edit is done with the draft. A saved removal ends it only if
              // the draft was for the removed rule: with "logs" removed while a new rule is filled
              // in, `edited` is undefined and the draft stays.
              if (change.to || change.from === draft?.edited) setDraft(undefined);
            }}
            onCancel={closeReview}
          />
        </div>
      )}
    </SettingChanges>
  );
}

const discardQuestion = {
  title: 'Discard what you have filled in?',
  message: 'The rule in the editor has not been saved.',
  confirmLabel: 'Discard',
};
