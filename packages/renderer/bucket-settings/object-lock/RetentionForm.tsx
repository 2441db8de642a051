/*
 * Lets the user choose the mode and the period of the default retention. The draft belongs to the
 * parent: each change is sent up as a whole new draft and comes back as a prop. On every render
 * the typed text is checked and gives either a retention or faults, which decide what a submit
 * does and which period the Compliance warning names.
 */
import type { DefaultRetention } from '@corvane/bridge/bucket-settings/objectLock.ts';
import { ChoiceField, InlineNotice, TextField } from '../../ui/index.ts';
import { SettingForm } from '../setting/SettingForm.tsx';
import { useCheckedForm } from '../setting/useCheckedForm.ts';
import { checkRetention, describePeriod, type RetentionDraft } from './retentionDraft.ts';

interface Props {
  draft: RetentionDraft;
  onDraft: (draft: RetentionDraft) => void;
  saving: { isPending: boolean; problem: string };
  /**
   * Gets numbers instead of text, and only one unit: "30" days and empty years arrive as days 30
   * with no years.
   */
  onSave: (retention: DefaultRetention) => void;
  onCancel: () => void;
}

/** Asks for how long, and how strictly, new objects are locked. */
export function RetentionForm({ draft, onDraft, saving, onSave, onCancel }: Props) {
  const { retention, faults: found } = checkRetention(draft);
  // With 30 days and 2 years there is no retention, so onSave is not called.
  const { faults, submit } = useCheckedForm(found, () => retention && onSave(retention));
  // Called as a function and not used as a component: a component defined in here would be a new
  // one on each render, and the input would lose the focus while typing.
  const numberField = (unit: 'days' | 'years', label: string) => (
    <TextField
      label={label}
      fault={faults[unit]}
      type="number"
      min={0}
      placeholder="0"
      value={draft[unit]}
      onChange={(text) => onDraft({ ...draft, [unit]: text })}
    />
  );
  return (
    <SettingForm
      title="Default Retention"
      submitLabel="Save"
      saving={saving}
      onSubmit={submit}
      onCancel={onCancel}
    >
      <div className="grid grid-cols-3 items-start gap-3">
        <ChoiceField
          label="Mode"
          choices={{ GOVERNANCE: 'Governance', COMPLIANCE: 'Compliance' }}
          value={draft.mode}
          onChange={(mode) => onDraft({ ...draft, mode })}
        />
        {numberField('days', 'Days')}
        {numberField('years', 'Years')}
      </div>
      <p className="text-muted text-xs">
        <strong>Governance:</strong> Users with special permissions can override. <strong>Compliance:</strong>{' '}
        No one can delete or override, including root.
      </p>
      {draft.mode === 'COMPLIANCE' && (
        <InlineNotice variant="warning" title="Nobody can take a Compliance lock back">
          Each file that comes into this bucket from now on stays for{' '}
          {retention ? describePeriod(retention) : 'the whole time'}, and its storage is billed for as long.
          Another setting later frees none of them.
        </InlineNotice>
      )}
    </SettingForm>
  );
}
