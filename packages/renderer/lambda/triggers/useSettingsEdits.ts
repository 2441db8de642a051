/*
 * Keeps what a user types over a function's settings and saves only the differences. The draft
 * pairs the typed text with the settings seen when editing began, and the form shows that text
 * laid over the latest read. Saving turns the draft into a change and sends it in up to two
 * requests, reserved concurrency last, settling the draft against a new read after each. When
 * others have altered the same settings meanwhile, their values are put into words for the user.
 */
import type { FunctionSettings } from '@corvane/bridge/lambda/maintenance.ts';
import { useState } from 'react';
import { readAfterRefusal, replaceSeen, useSettingChange } from '../../bucket-settings/index.ts';
import { useChange } from '../../requests/index.ts';
import type { EnvironmentRow } from '../form/lambdaBuilderForm.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { functionKey } from './useFunctionDetails.ts';

/** The settings as they are typed. */
interface TypedSettings {
  memorySize: string;
  timeout: string;
  ephemeralStorageMb: string;
  /** Empty for none. */
  reservedConcurrency: string;
  environment: EnvironmentRow[];
}

type Change = Omit<Parameters<typeof api.lambdaBuilderUpdateFunctionSettings>[0], 'functionName' | 'region'>;

interface Found {
  settings: FunctionSettings;
}

interface Read {
  data: Found;
  refetch: Parameters<typeof readAfterRefusal<Found>>[0];
}

/** What the user edits of a function's settings. Only that is sent, with the revision of what they have seen. */
export function useSettingsEdits(functionArn: string, { data, refetch }: Read) {
  const [draft, setDraft] = useState<{
    edits: Partial<TypedSettings>;
    /** What there was when the user began. */
    seen?: FunctionSettings | undefined;
  }>({ edits: {} });
  // Until something is typed, the baseline follows the latest read. The first edit pins it, so a
  // later refetch cannot move what the edits are compared with.
  const { edits, seen = data.settings } = draft;
  const update = useChange({
    request: (change: Change) =>
      api.lambdaBuilderUpdateFunctionSettings({
        functionName: functionArn,
        region: functionPlaceOf(functionArn).region,
        ...change,
      }),
    reason: 'Update failed',
    touches: () => [functionKey(functionArn)],
  });
  /** What was typed while it was saved stays, as a change of what was saved. */
  const settle = async (saved: Partial<TypedSettings>) => {
    // It is being read again already.
    const { data: now } = await refetch({ cancelRefetch: false });
    // The updater form gets the edits as they are now, not as they were when saving began, so text
    // typed during the request is not lost.
    setDraft(({ edits }) => {
      // Compared by identity, which also works for the environment array, since an untouched one
      // is still the same object. If '256' was saved and the field now says '512', the edit stays
      // and is measured against the new read.
      const isNew = ([name, value]: [string, unknown]) => value !== saved[name as keyof TypedSettings];
      const rest = Object.entries(edits).filter(isNew);
      return { edits: Object.fromEntries(rest), seen: rest.length > 0 ? now?.settings : undefined };
    });
  };
  const saving = useSettingChange(
    async () => {
      // Leaving reserved concurrency out of the first settling keeps its edit in the draft, so it
      // is still there if the second request is refused.
      const { reservedConcurrency: _, ...others } = edits;
      const { reservedConcurrency, ...change } = changeOf(edits, seen);
      // AWS takes these apart, and may refuse the second.
      if (Object.keys(others).length > 0) {
        const isSaved = await replaceSeen({
          name: `function ${functionPlaceOf(functionArn).name}`,
          seen,
          send: ({ revisionId }) => update({ ...change, revisionId }),
          readAgain: async () => (await readAfterRefusal(refetch)).settings,
          describe: (now) => describeUndone(change, seen, now),
        });
        // Without a save the draft is left alone and reserved concurrency is not sent either.
        if (!isSaved) return undefined;
        await settle(others);
      }
      // Null passes this test, so an emptied field is sent too.
      if (reservedConcurrency !== undefined) await update({ reservedConcurrency });
      await settle(edits);
      return { title: 'Saved', message: 'Function settings updated' };
    },
    { title: 'Update failed', permission: 'lambda:UpdateFunctionConfiguration' },
  );
  return {
    values: { ...typed(data.settings), ...edits },
    change: (changes: Partial<TypedSettings>) => setDraft({ seen, edits: { ...edits, ...changes } }),
    isEdited: Object.keys(edits).length > 0,
    saving,
  };
}

function typed(settings: FunctionSettings): TypedSettings {
  // The defaults stand in only for undefined. A reserved concurrency of 0 shows as '0', and one
  // that is not set shows as an empty field.
  const { memorySize = 128, timeout = 3, ephemeralStorageMb, reservedConcurrency, environment } = settings;
  return {
    memorySize: String(memorySize),
    timeout: String(timeout),
    ephemeralStorageMb: String(ephemeralStorageMb),
    reservedConcurrency: String(reservedConcurrency ?? ''),
    environment: Object.entries(environment).map(([key, value]) => ({ key, value })),
  };
}

/** What differs from what was seen. */
function changeOf(edits: Partial<TypedSettings>, seen: FunctionSettings): Change {
  const before = typed(seen);
  // Gives undefined for a field that was not touched or was typed back to its old text. With '128'
  // before, '256' gives 256 and '128' gives nothing to send.
  const numberOf = (name: Exclude<keyof TypedSettings, 'environment'>) => {
    const text = edits[name];
    return text === undefined || text === before[name] ? undefined : Number(text);
  };
  // Rows without a name are dropped, and of two rows with the same trimmed name the later wins.
  // Deleting every row gives an empty object, which still counts as a change, unlike undefined.
  const variables = edits.environment
    ?.map(({ key, value }) => [key.trim(), value] as const)
    .filter(([key]) => key !== '');
  // Number('') is 0, which is a real limit here, so blank text has to become null. Coming from
  // '5', an empty field gives null and '0' gives 0.
  const reservedConcurrency = numberOf('reservedConcurrency');
  return {
    memorySize: numberOf('memorySize'),
    timeout: numberOf('timeout'),
    ephemeralStorageMb: numberOf('ephemeralStorageMb'),
    environment: variables && Object.fromEntries(variables),
    reservedConcurrency:
      reservedConcurrency !== undefined && !edits.reservedConcurrency?.trim() ? null : reservedConcurrency,
  };
}

const labels = { memorySize: 'Memory (MB)', timeout: 'Timeout (s)', ephemeralStorageMb: '/tmp storage (MB)' };

/** Says in lines what others have made of the settings that a change would set. */
function describeUndone(
  change: Change,
  { environment: before, ...seen }: FunctionSettings,
  { environment: after, environmentProblem, ...now }: FunctionSettings,
): string | undefined {
  // A setting is listed only if this change sets it and its value has moved since it was seen.
  // Seen at 128, now 256 and wanted at 512, memory gives 'Memory (MB): 256'.
  const lines = (Object.keys(labels) as (keyof typeof labels)[])
    .filter((name) => change[name] !== undefined && now[name] !== seen[name])
    .map((name) => `${labels[name]}: ${now[name]}`);
  // When the environment comes with a problem, it is reported as unknown instead of compared, as
  // missing names would otherwise read as removed.
  if (change.environment && environmentProblem !== undefined)
    lines.push(`Environment variables: unknown. ${environmentProblem}`);
  else if (change.environment)
    for (const name of Object.keys({ ...before, ...after }))
      if (after[name] !== before[name]) lines.push(`${name}: ${after[name] ?? '(removed)'}`);
  // Undefined says that nothing this change touches was altered by others.
  return lines.length > 0 ? lines.join('\n') : undefined;
}
