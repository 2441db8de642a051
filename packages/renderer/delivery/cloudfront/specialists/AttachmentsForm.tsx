/*
 * Edits a draft of what is attached to a distribution and hands over a new configuration once the
 * draft holds up. `attachmentsOf` reads the draft from the configuration as one string per field,
 * empty for none. The selects and the text field change only this draft. Staging checks it against
 * the configuration and then merges it in for `onStage`, so the parent learns nothing of half-made
 * choices.
 */
import type { DistributionConfig } from '@corvane/bridge/delivery/distributions.ts';
import type { SpecialistLists } from '@corvane/bridge/delivery/specialistResources.ts';
import { useState } from 'react';
import { Button, ChoiceField, TextField, useToast } from '../../../ui/index.ts';
import {
  type AttachmentOption,
  attachmentFault,
  attachmentFields,
  attachmentsOf,
  withAttachments,
} from './attachments.ts';

interface Props {
  /** What was chosen and not staged goes when it becomes another one: give it a `key` for that. */
  config: DistributionConfig;
  /**
   * Lists may be missing, for instance while they load. A select then still offers None and what
   * is attached now.
   */
  lists: Partial<SpecialistLists>;
  isLoading: boolean;
  onStage: (config: DistributionConfig) => void;
}

/** Chooses what is attached to a distribution. Nothing is sent: the whole configuration is saved afterwards. */
export function AttachmentsForm({ config, lists, isLoading, onStage }: Props) {
  const { push } = useToast();
  // Read once, when the form appears. A later `config` alone does not change the draft.
  const [chosen, setChosen] = useState(() => attachmentsOf(config));
  const stage = () => {
    // A pasted ARN often brings spaces along. Only the staged copy is trimmed, so the text field
    // keeps what was typed.
    const wanted = { ...chosen, WebACLId: chosen.WebACLId.trim() };
    const fault = attachmentFault(config, wanted);
    // Stops before `onStage`. The draft stays as it is and can be mended.
    if (fault) return push({ variant: 'error', ...fault });
    // Merges into the current `config`, not the one from which the draft was first read.
    onStage(withAttachments(config, wanted));
    push({
      variant: 'success',
      title: 'Attachments staged',
      message: 'Review and confirm the complete distribution update below.',
    });
  };
  return (
    <>
      <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-3">
        {attachmentFields(lists).map(({ member, label, options }) => (
          <AttachmentSelect
            key={member}
            label={label}
            options={options}
            value={chosen[member]}
            onChange={(id) => setChosen({ ...chosen, [member]: id })}
          />
        ))}
      </div>
      <TextField
        label="WAF web ACL"
        aria-label="CloudFront WAF web ACL ARN"
        placeholder="arn:aws:wafv2:us-east-1:…:global/webacl/…"
        className="font-mono text-xs"
        value={chosen.WebACLId}
        onChange={(WebACLId) => setChosen({ ...chosen, WebACLId })}
      />
      <Button variant="outline" size="sm" className="self-start" disabled={isLoading} onClick={stage}>
        Stage specialist attachments
      </Button>
    </>
  );
}

interface SelectProps {
  label: string;
  value: string;
  options: readonly AttachmentOption[];
  /**
   * Gets an empty string when None is chosen, never the word that stands for it in the list.
   */
  onChange: (id: string) => void;
}

/** A list takes no empty value. */
const none = 'none';

/** What is attached stays to be chosen, also where it cannot be listed. */
function AttachmentSelect({ label, value, options, onChange }: SelectProps) {
  // An empty value needs no entry of its own, as None stands for it. With the value p-9 and no
  // options, the list gains "Current: p-9"; once an option has that id, its name is shown instead.
  const isListed = !value || options.some(({ id }) => id === value);
  // The placeholder is swapped in both directions: an empty value selects `none`, and choosing
  // `none` reports an empty string.
  return (
    <ChoiceField
      label={label}
      choices={{
        [none]: 'None',
        ...(!isListed && { [value]: `Current: ${value}` }),
        ...Object.fromEntries(options.map(({ id, name }) => [id, name])),
      }}
      value={value || none}
      onChange={(next) => onChange(next === none ? '' : next)}
    />
  );
}
