import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { ArchiveRestore, Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { askToConfirm, Button, Section } from '../../ui/index.ts';
import { useKeptEdits } from '../../useKeptEdits.ts';
import { useSteady } from '../../useSteady.ts';
import { NoSetting } from '../setting/NoSetting.tsx';
import { SettingChanges } from '../setting/SettingChanges.tsx';
import { ChangeReview } from './ChangeReview.tsx';
import { beginDraft, type RuleDraft, RuleEditor } from './editor/RuleEditor.tsx';
import { emptyRuleForm, type RuleForm, toRuleForm } from './editor/ruleForm.ts';
import { RuleList } from './list/RuleList.tsx';
import { RuleTemplatesMenu } from './list/RuleTemplatesMenu.tsx';
import type { RuleChange } from './ruleChange.ts';

interface Props {
  bucketName: string;
  /** As they were read last. */
  rules: readonly LifecycleRule[];
}

/** The rules of a bucket, below them the editor for one, and below that the review of a change. */
export function LifecycleRules({ bucketName, rules }: Props) {
  const [draft, setDraft] = useKeptEdits<RuleDraft>('lifecycle-rule', { bucketName });
  const [change, setChange] = useState<RuleChange>();
  const editor = useRef<HTMLDivElement>(null);
  const opener = useRef<Element>(null);

  const changeDraft = (next: RuleDraft | undefined) => {
    setDraft(next);
    // What is reviewed is what the editor shows.
    if (change?.to) setChange(undefined);
  };
  const open = async (form: RuleForm, edited?: LifecycleRule) => {
    const isTyped = draft && draft.form !== draft.begun;
    if (isTyped && !(await askToConfirm(discardQuestion))) return;
    opener.current = document.activeElement;
    flushSync(() => changeDraft(beginDraft(form, edited)));
    editor.current!.scrollIntoView({ block: 'start' });
    editor.current!.querySelector('input')!.focus({ preventScroll: true });
  };
  const close = () => {
    flushSync(() => changeDraft(undefined));
    (opener.current as HTMLElement | null)?.focus();
  };
  const { edit, remove } = useSteady({
    edit: (rule: LifecycleRule) => open(toRuleForm(rule), rule),
    remove: (rule: LifecycleRule) => setChange({ from: rule }),
  });

  return (
    <SettingChanges>
      <Section
        title="Lifecycle Rules"
        count={rules.length}
        actions={
          <>
            <RuleTemplatesMenu onPick={open} />
            <Button variant="outline" size="sm" onClick={() => open(emptyRuleForm)}>
              <Plus aria-hidden />
              Add Rule
            </Button>
          </>
        }
      >
        {rules.length > 0 && <RuleList rules={rules} onEdit={edit} onRemove={remove} />}
        {!rules.length && !draft && (
          <NoSetting icon={ArchiveRestore}>No lifecycle rules configured.</NoSetting>
        )}
      </Section>
      {draft && (
        <div ref={editor} className="mt-4">
          <RuleEditor
            draft={draft}
            rules={rules}
            onDraft={changeDraft}
            onSubmit={setChange}
            onCancel={close}
          />
        </div>
      )}
      {change && (
        <div className="mt-4 grid gap-3">
          <ChangeReview
            bucketName={bucketName}
            rules={rules}
            change={change}
            onSaved={() => {
              setChange(undefined);
              if (change.to || change.from === draft?.edited) setDraft(undefined);
            }}
            onCancel={() => setChange(undefined)}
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
