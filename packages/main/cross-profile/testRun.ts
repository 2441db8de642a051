import { testAccounts } from '../testing/testAccounts.ts';
import { transferObject } from './object/transferObject.ts';
import { DEFAULT_CROSS_PROFILE_TRANSFER_OPTIONS } from './request/transferOptions.ts';
import type { TransferItem, TransferStep } from './transferItem.ts';
import type { TransferRun } from './transferRun.ts';

type Accounts = Parameters<typeof testAccounts>[0];

export interface TestRun extends Partial<Omit<TransferRun, 'job'>> {
  job?: Partial<Omit<TransferRun['job'], 'options'>>;
  options?: Partial<TransferRun['job']['options']>;
}

/** For tests: a run from the bucket "originals" of the account `source` to the bucket "copies" of the account `destination`. */
export async function beginTestRun(
  accounts: Accounts & Record<'source' | 'destination', object>,
  { job, options, ...more }: TestRun = {},
): Promise<TransferRun & { warnings: string[] }> {
  const { accountClients } = testAccounts(accounts);
  const signal = more.signal ?? new AbortController().signal;
  const side = async (accountId: string, bucket: string) => ({
    client: await accountClients.createLastingClient({ accountId }, { signal, onWaiting() {} }),
    location: { accountId, bucket },
  });
  const [source, destination] = await Promise.all([
    side('source', 'originals'),
    side('destination', 'copies'),
  ]);
  const warnings: string[] = [];
  return {
    source,
    destination,
    job: {
      id: 'xfer_12345678',
      operation: 'copy',
      requestedStrategy: 'auto',
      source: source.location,
      destination: destination.location,
      ...job,
      options: { ...DEFAULT_CROSS_PROFILE_TRANSFER_OPTIONS, ...options },
    },
    route: 'relay',
    signal,
    warnings,
    warn: (text) => void (warnings.includes(text) || warnings.push(text)),
    ...more,
  };
}

/** Transfers an object. Answers the steps that were noted, and how it ended. */
export async function transfer(run: TransferRun, item: TransferItem, steps: TransferStep[] = []) {
  const outcome = await transferObject(run, item, (step) => steps.push(step)).then(
    () => 'done',
    (error) => `${error.code ?? error.Code ?? error.name}: ${error.message}`,
  );
  return { steps, states: steps.map(({ s }) => s).join(' '), outcome };
}
