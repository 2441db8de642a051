/**
 * Holds the wording about the buckets in one object, with functions where a value goes into the
 * sentence. `number` groups digits the English way whatever the system's language, so 1234 reads
 * "1,234".
 */
const number = (value: number) => value.toLocaleString('en');

/** What this feature says to the user. */
export const text = {
  name: 'Corvane',
  version: (version: string) => `Version ${version}`,
  buckets: 'Buckets',
  // Equal numbers mean nothing is filtered out: 12 of 12 reads "12", while 3 of 12 reads "3 of
  // 12".
  count: (shown: number, all: number) => (shown === all ? number(all) : `${number(shown)} of ${number(all)}`),
  filter: 'Filter buckets',
  noMatch: (filter: string) => `No bucket has “${filter}” in its name.`,
  refresh: 'Refresh',
  tryAgain: 'Try again',
  loading: 'Loading buckets',
  unknownError: 'Unknown error',
  notRefreshed: 'The list could not be refreshed.',
  failed: { title: 'The buckets could not be listed' },
  empty: { title: 'No buckets yet', body: 'Buckets of this account appear here once there are any.' },
  disconnected: {
    title: 'Not connected',
    body: 'This version has no screen to sign in with yet. To see the window at work, start it on sample storage that runs on this computer:',
    command: 'npm run demo',
  },
  unselected: { title: 'No bucket selected', body: 'Choose one from the list.' },
  selected: 'Browsing its objects comes with a later version.',
};
