import type { S3Client } from '@aws-sdk/client-s3';
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { inLanes } from '../../async/inLanes.ts';
import { isRecord } from '../../requests/isRecord.ts';
import type { BucketServices } from '../bucketServices.ts';

/** What tells of saved accounts and speaks for them. */
export type AccountServices = Pick<BucketServices, 'accountClients' | 'saved'>;

/** How many accounts are asked at the same time. */
const lanes = 25;

/** Asks each saved account that the window names, side by side, and answers in its order. Unknown ones are left out. */
export async function askAccounts<Reply>(
  { saved }: AccountServices,
  named: unknown,
  ask: (account: SavedAccount) => Promise<Reply>,
): Promise<Reply[]> {
  const ids = (Array.isArray(named) ? named : []).flatMap((each) => (isRecord(each) ? each.id : []));
  // First of all, as the user may take a while to open the keyring.
  if (ids.length > 0) await saved.unlock();
  const accounts = ids.flatMap((id) => (typeof id === 'string' && saved.getStoredAccount(id)) || []);
  const replies: Reply[] = [];
  await inLanes(lanes, accounts.entries(), async ([place, account]) => {
    replies[place] = await ask(account);
  });
  return replies;
}

/** Works with a client of the account's own, and closes it whatever happens, also one that comes too late. */
export async function withAccountClient<Result>(
  { accountClients }: AccountServices,
  account: SavedAccount,
  work: (client: Promise<S3Client>) => Promise<Result>,
): Promise<Result> {
  const client = accountClients.createS3ClientForAccount(account.id);
  try {
    return await work(client);
  } finally {
    client.then(
      (late) => late.destroy(),
      () => {},
    );
  }
}
