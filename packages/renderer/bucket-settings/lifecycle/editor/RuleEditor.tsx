import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { InlineNotice, NoticeButton } from '../../../ui/index.ts';
import { SettingForm } from '../../setting/SettingForm.tsx';
import { findRule, type RuleChange, successorOf } from '../ruleChange.ts';
import { RuleFields } from './RuleFields.tsx';
import { findRuleFaults } from './ruleFaults.ts';
import { type RuleForm, toRule, toRuleForm } from './ruleForm.ts';

/** A rule that the user fills in. */
export interface RuleDraft {
  form: RuleForm;
  /** The form as it was opened. */
  begun: RuleForm;
  /** The rule that it changes, as that was then; none for a new one. */
  edited?: LifecycleRule | undefined;
  /** The user has tried to save it, so what is wrong shows. */
  isTried?: boolean;
}

/** The draft with which the editor opens. */
export function beginDraft(form: RuleForm, edited?: LifecycleRule): RuleDraft {
  return { form, begun: form, edited };
}

interface Props {
  draft: RuleDraft;
  /** The rules that the bucket has now. */
  rules: readonly LifecycleRule[];
  onDraft: (draft: RuleDraft) => void;
  /** Gets what the user wants, once nothing is wrong with it. */
  onSubmit: (change: RuleChange) => void;
  onCancel: () => void;
}

/** Where the user fills in a rule, a new one or one that the bucket has. */
export function RuleEditor({ draft, rules, onDraft, onSubmit, onCancel }: Props) {
  const { form, edited, isTried } = draft;
  const isOutdated = edited !== undefined && findRule(rules, edited) < 0;
  const faults = isTried ? findRuleFaults(form, rules, edited) : {};
  const submit = () => {
    const isSound = !isOutdated && !Object.keys(findRuleFaults(form, rules, edited)).length;
    if (isSound) return onSubmit({ from: edited, to: toRule(form, edited) });
    onDraft({ ...draft, isTried: true });
  };
  return (
    <SettingForm
      title={edited ? 'Edit Rule' : 'New Rule'}
      submitLabel={edited ? 'Update Rule' : 'Add Rule'}
      saving={{ isPending: false, problem: faults.rule ?? '' }}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <RuleFields
        form={form}
        faults={faults}
        onChange={(changes) => onDraft({ ...draft, form: { ...form, ...changes } })}
      />
      {isOutdated && <OutdatedNotice draft={draft} rules={rules} onDraft={onDraft} />}
    </SettingForm>
  );
}

/** Tells that somebody else has changed or removed the edited rule, and how the user can go on. */
function OutdatedNotice({ draft, rules, onDraft }: Pick<Props, 'draft' | 'rules' | 'onDraft'>) {
  const current = draft.edited && successorOf(rules, draft.edited);
  return (
    <InlineNotice
      variant="warning"
      title={`This rule has been ${current ? 'changed' : 'removed'} elsewhere meanwhile`}
    >
      {current
        ? 'The list above shows it as it is now. What you have filled in would undo that, so it cannot be saved.'
        : 'What you have filled in is still here.'}
      <NoticeButton
        data-way-on
        onClick={() =>
          onDraft(current ? beginDraft(toRuleForm(current), current) : { ...draft, edited: undefined })
        }
      >
        {current ? 'Discard mine and edit the rule as it is now' : 'Make it a new rule'}
      </NoticeButton>
    </InlineNotice>
  );
}
