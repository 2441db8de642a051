import type { MetadataPatch, RetentionMode } from '@corvane/bridge/bucket-settings/governance.ts';
import { normalizeUserMetadata } from '@corvane/bridge/bucket-settings/userMetadata.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { headerFault } from '../object-metadata/metadataForm.ts';

/** What is filled in, on all tabs together. */
export interface GovernanceForm {
  tab: GovernanceChange['kind'];
  metadataMode: MetadataPatch['mode'];
  /** The custom metadata as JSON. */
  metadata: string;
  /** An empty header stays as each object has it. */
  contentType: string;
  cacheControl: string;
  legalHold: 'ON' | 'OFF';
  retentionMode: RetentionMode;
  /** As a date-and-time field has it, in local time. */
  retainUntil: string;
  bypassGovernance: boolean;
}

export const initialForm: GovernanceForm = {
  tab: 'metadata',
  metadataMode: 'merge',
  metadata: '{}',
  contentType: '',
  cacheControl: '',
  legalHold: 'ON',
  retentionMode: 'GOVERNANCE',
  retainUntil: '',
  bypassGovernance: false,
};

/** What is to be done to each object. */
export type GovernanceChange =
  | { kind: 'metadata'; patch: MetadataPatch & { userMetadata: Record<string, string> } }
  | { kind: 'legal-hold'; status: 'ON' | 'OFF' }
  | { kind: 'retention'; mode: RetentionMode; until: Date; bypassGovernance: boolean };

/** What is wrong with a field. */
type FormFaults = Partial<Record<'metadata' | 'contentType' | 'cacheControl' | 'retainUntil', string>>;

/** What each tab's fields are given. */
export interface PanelProps {
  form: GovernanceForm;
  faults: FormFaults;
  onChange: (change: Partial<GovernanceForm>) => void;
}

interface FormReading {
  change?: GovernanceChange;
  faults?: FormFaults;
  /** Why there is nothing to do yet. */
  gap?: string;
}

/** What the chosen tab asks for, or why that cannot be done. */
export function readForm(form: GovernanceForm): FormReading {
  if (form.tab === 'legal-hold') return { change: { kind: 'legal-hold', status: form.legalHold } };
  return form.tab === 'metadata' ? readMetadata(form) : readRetention(form);
}

function readMetadata({ metadataMode: mode, metadata, ...form }: GovernanceForm): FormReading {
  const faults: FormFaults = {};
  let userMetadata: Record<string, string> = {};
  try {
    userMetadata = normalizeUserMetadata(JSON.parse(metadata, keepDigits));
  } catch (error) {
    faults.metadata = `Invalid metadata JSON: ${messageOf(error, '')}`;
  }
  const headers: Pick<MetadataPatch, 'contentType' | 'cacheControl'> = {};
  for (const name of ['contentType', 'cacheControl'] as const) {
    const text = form[name].trim();
    const fault = headerFault(text);
    if (fault) faults[name] = fault;
    if (text) headers[name] = text;
  }
  if (Object.keys(faults).length) return { faults };
  if (mode === 'merge' && !Object.keys({ ...userMetadata, ...headers }).length)
    return { gap: 'Nothing to change yet: enter an override or custom metadata.' };
  return { change: { kind: 'metadata', patch: { mode, userMetadata, ...headers } } };
}

/** A number that would be written otherwise is taken as it was typed: a long one would lose its last digits. */
function keepDigits(_: string, value: unknown, typed?: { source?: string }): unknown {
  return typeof value === 'number' && String(value) !== typed?.source ? typed?.source : value;
}

function readRetention({ retentionMode: mode, retainUntil, bypassGovernance }: GovernanceForm): FormReading {
  if (!retainUntil) return { gap: 'Enter the date and the time until which the objects are retained.' };
  const until = new Date(retainUntil);
  if (!(until.getTime() > Date.now())) return { faults: { retainUntil: 'Choose a date in the future.' } };
  return {
    change: {
      kind: 'retention',
      mode,
      until,
      // Unseen, it could shorten the retention that an object has.
      bypassGovernance: bypassGovernance && mode === 'GOVERNANCE',
    },
  };
}
