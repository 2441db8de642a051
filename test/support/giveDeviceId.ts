import { createHash, randomBytes } from 'node:crypto';
import { readHardwareId } from '../../packages/main/sign-in/machine-id/readHardwareId.ts';
import { storesIn } from '../../packages/main/testing/testStores.ts';

/** Lets a program that has not started yet take this computer for one of its own. */
export async function giveDeviceId(userDataDir: string): Promise<void> {
  const computer = createHash('sha256')
    .update((await readHardwareId()) ?? '')
    .digest('hex');
  const machineId = randomBytes(32).toString('hex');
  storesIn(userDataDir).settings('machine-id').set({ machineId, computer, firstSeenAt: '' });
}
