import { createHash, randomBytes } from 'node:crypto';
import { arch, cpus, hostname, platform } from 'node:os';
import type { Shell } from '@corvane/shell';
import { StoreFile } from '../../disk/storeFile.ts';
import { readHardwareId } from './readHardwareId.ts';

interface Values extends Record<string, unknown> {
  machineId: string;
  /** The computer that has this id, as the program knows it again. */
  computer: string;
  firstSeenAt: string;
}

/** Tells this computer from others, also after the user's data was copied from one to another. */
export class MachineId {
  readonly #file: StoreFile<Values>;
  readonly #readHardwareId: () => Promise<string | undefined>;
  #id: Promise<string> | undefined;

  constructor(shell: Pick<Shell, 'settings'>, readId: () => Promise<string | undefined> = readHardwareId) {
    this.#file = new StoreFile(shell, 'machine-id', {});
    this.#readHardwareId = readId;
  }

  /** 64 hexadecimal digits. The first call may take a while. */
  readonly getMachineId = (): Promise<string> => {
    this.#id ??= this.#find().catch((error) => {
      this.#id = undefined;
      throw error;
    });
    return this.#id;
  };

  async #find(): Promise<string> {
    const hardwareId = await this.#readHardwareId();
    const computer = sha256(hardwareId ?? JSON.stringify([platform(), arch(), cpus()[0]?.model, hostname()]));
    const store = this.#file.replaceable;
    const known = store.get('machineId');
    if (known && store.get('computer') === computer) return known;
    // Without an id of its own a computer is only known by what others may have too: two must never count as one.
    const machineId = hardwareId ? computer : randomBytes(32).toString('hex');
    store.set({ machineId, computer, firstSeenAt: new Date().toISOString() });
    return machineId;
  }
}

function sha256(text: string): string {
  return createHash('sha256').update(text).digest('hex');
}
