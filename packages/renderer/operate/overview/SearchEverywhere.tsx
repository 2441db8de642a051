/*
 * Searches the buckets of several saved profiles for a part of a file's name and lists the hits in
 * a table. The user ticks profiles and enters a text; submitting runs the change, which describes
 * itself for review and then calls the API. The reply is kept together with the text that was
 * searched, and a second component shows the hits beside the gaps in the search. Clicking a hit
 * opens its folder through the account that found it.
 */
import type { AccountSearch, AccountSearchHit } from '@corvane/bridge/objects/allAccounts.ts';
import { type FormEvent, useState } from 'react';
import { useStore } from 'zustand';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { NoSavedProfile, nameAmong, savedAccountsStore } from '../../connections/index.ts';
import { useChange } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import {
  Button,
  Checkbox,
  DataTable,
  InlineNotice,
  KeyName,
  Label,
  SearchField,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '../../ui/index.ts';
import { folderOf, seekItem, showFolder } from '../../window/index.ts';
import { WorkbenchPanel } from '../../workbench/index.ts';

/** The main process looks at no more in one search. */
const mostAccounts = 25;
/**
 * These figures are named in the review text and are not sent with the request, so changing them
 * here changes the wording and not the search.
 */
const perBucket = { hits: 50, objects: 10_000 };

/** Finds a file by its name when nobody knows in which account it is. */
export function SearchEverywhere() {
  const accounts = useStore(savedAccountsStore, (state) => state.accounts);
  // Keeps the ids of the profiles left out, not of those chosen. A profile that is saved later is
  // therefore ticked from the start.
  const [left, leaveOut] = useState<readonly string[]>([]);
  const [text, setText] = useState('');
  // The searched text is stored with the reply, so the sentence above the hits stays right while
  // the user types something new.
  const [found, setFound] = useState<{
    text: string;
    accounts: AccountSearch[];
    results: AccountSearchHit[];
  }>();
  const chosen = accounts.filter(({ id }) => !left.includes(id));
  // Sends the ids of the ticked profiles and the pattern. The accounts are given as objects with
  // an id, without their labels or other settings.
  const send = useChange({
    request: (pattern: string) =>
      api.unifiedBucketsSearch({ pattern, accounts: chosen.map(({ id }) => ({ id })) }),
    reason: 'The search failed',
    name: 'Search',
    // Describes the search before it runs: how many accounts it touches, that other accounts than
    // the active one may be involved, and how much listing it may cause.
    review: () => ({
      operation: 's3-global-search',
      resource: pluralizeCount(chosen.length, 'account'),
      involvesOtherAccount: true,
      details: [
        `Each bucket without a fresh local index is listed: up to ${perBucket.objects.toLocaleString()} objects, and ${perBucket.hits} hits.`,
      ],
    }),
  });
  // Wraps the send so that the form has one pending state and one title for failures.
  const search = useSettingChange(
    async () => {
      const { accounts: searched, results } = await send(text.trim());
      // Reached after the reply has come. If send throws, this is skipped and the former result
      // stays on the screen.
      setFound({ text: text.trim(), accounts: searched, results });
      return undefined;
    },
    { title: 'Nothing was searched', tellsDeclined: false },
  );
  // 25 ticked profiles pass, and 26 disable the button and show the warning.
  const isTooMany = chosen.length > mostAccounts;
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page. The conditions
    // for a search are checked in the button's disabled state, not here: " a " is trimmed to one
    // character and leaves it disabled, while " ab " has the two it needs.
    event.preventDefault();
    void search.run();
  };
  return (
    <WorkbenchPanel
      panel="global-search"
      title="Search all accounts"
      description="Finds files by a part of their name in every bucket of your saved profiles. You stay signed in where you are."
    >
      {accounts.length === 0 ? (
        <NoSavedProfile>Save a profile first.</NoSavedProfile>
      ) : (
        <form className="grid gap-3" onSubmit={submit}>
          <ul aria-label="Profiles to search" className="flex flex-wrap gap-x-4 gap-y-2">
            {accounts.map((account) => (
              <li key={account.id} className="flex items-center gap-2">
                <Checkbox
                  id={`search ${account.id}`}
                  checked={!left.includes(account.id)}
                  onCheckedChange={(isChosen) =>
                    leaveOut(isChosen ? left.filter((id) => id !== account.id) : [...left, account.id])
                  }
                />
                <Label htmlFor={`search ${account.id}`}>{nameAmong(accounts, account)}</Label>
              </li>
            ))}
          </ul>
          <div className="flex gap-2">
            <SearchField
              label="Part of a file's name"
              placeholder="Part of a file's name, at least 2 characters"
              value={text}
              onChange={({ target }) => setText(target.value)}
              onClear={() => setText('')}
              className="max-w-100"
            />
            <Button
              type="submit"
              loading={search.isPending}
              disabled={text.trim().length < 2 || chosen.length === 0 || isTooMany}
            >
              Search
            </Button>
          </div>
          {isTooMany && <p className="text-warning">Choose {mostAccounts} profiles at most.</p>}
        </form>
      )}
      {found && <Found {...found} />}
    </WorkbenchPanel>
  );
}

interface FoundProps {
  /**
   * The text that was searched, which may differ from what the field holds now.
   */
  text: string;
  accounts: readonly AccountSearch[];
  results: readonly AccountSearchHit[];
}

function Found({ text, accounts, results }: FoundProps) {
  // One flat list over the accounts. The sentences serve as React keys too, so they name both
  // account and bucket.
  const gaps = accounts.flatMap(gapsOf);
  // One account without an error is enough. If all of them failed, the line "Nothing found" is
  // held back, since it would suggest that a search took place, and the notice says "Nothing was
  // searched".
  const hasSearched = accounts.some(({ error }) => !error);
  // Hits are keyed by account, bucket and key, because two profiles may reach the same bucket and
  // find the same file there.
  return (
    <div className="mt-4 grid gap-3" role="status">
      {hasSearched && (
        <p>
          {results.length === 0 ? 'Nothing' : pluralizeCount(results.length, 'file')} found for “{text}”.
        </p>
      )}
      {gaps.length > 0 && (
        <InlineNotice
          variant="warning"
          title={hasSearched ? 'Not everything was searched' : 'Nothing was searched'}
        >
          <ul className="max-h-32 overflow-y-auto">
            {gaps.map((gap) => (
              <li key={gap}>{gap}</li>
            ))}
          </ul>
        </InlineNotice>
      )}
      {results.length > 0 && (
        <DataTable density="dense" stickyHeader className="max-h-96">
          <TableHeader>
            <TableRow>
              <TableHead>File</TableHead>
              <TableHead>Bucket</TableHead>
              <TableHead>Profile</TableHead>
              <TableHead className="text-right">Size</TableHead>
              <TableHead>Last modified</TableHead>
            </TableRow>
          </TableHeader>
          <TableBody>
            {results.map((hit) => (
              <Hit key={`${hit.accountId} ${hit.bucketName} ${hit.key}`} hit={hit} />
            ))}
          </TableBody>
        </DataTable>
      )}
    </div>
  );
}

function Hit({ hit }: { hit: AccountSearchHit }) {
  const { accountId, accountLabel, bucketName, key, size, lastModified, region } = hit;
  const show = () => {
    // Passes on the account and region of the hit, as the bucket may belong to another profile
    // than the active one. The folder is requested first, and then the file to seek in it.
    showFolder({ bucket: bucketName, prefix: folderOf(key), reachedBy: { accountId, region } });
    seekItem({ bucketName, key, isAskedFor: true });
  };
  return (
    <TableRow>
      <TableCell className="@3xl:max-w-100 max-w-64">
        <button
          type="button"
          title="Show in its folder"
          className="flex min-w-0 max-w-full rounded-sm text-left hover:underline"
          onClick={show}
        >
          <KeyName name={key} />
        </button>
      </TableCell>
      <TableCell className="max-w-48 truncate" title={bucketName}>
        {bucketName}
      </TableCell>
      <TableCell className="max-w-48 truncate" title={accountLabel}>
        {accountLabel}
      </TableCell>
      <TableCell className="text-right tabular-nums">{formatObjectSize(size)}</TableCell>
      <TableCell className="whitespace-nowrap">{lastModified ? formatDateTime(lastModified) : '—'}</TableCell>
    </TableRow>
  );
}

/** What of an account was not searched, and why. */
function gapsOf({ accountLabel, error, skippedBuckets, truncatedBuckets }: AccountSearch): string[] {
  // An account can add several sentences: its own error first, then the skipped buckets with their
  // reasons, then those searched in part. A truncated bucket "films" of the profile "Work" gives
  // "Work, films: only its beginning".
  return [
    ...(error ? [`${accountLabel}: ${error}`] : []),
    ...skippedBuckets.map(({ bucketName, error: reason }) => `${accountLabel}, ${bucketName}: ${reason}`),
    ...truncatedBuckets.map((bucketName) => `${accountLabel}, ${bucketName}: only its beginning`),
  ];
}
