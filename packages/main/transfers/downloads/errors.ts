import { basename } from 'node:path';
import { inThousands } from '../../text/inThousands.ts';

/** What users do about a download that can go on, as the messages say it. */
export const retryInTransfers = 'Retry the download in Transfers';

/** What arrived is not what the storage had listed, twice in a row. */
export class TransferIntegrityError extends Error {
  override readonly name = 'TransferIntegrityError';
  readonly code: 'SizeMismatch' | 'ChecksumMismatch';

  constructor(code: TransferIntegrityError['code'], message: string) {
    super(message);
    this.code = code;
  }
}

/** The object is no longer the one that the download began with. */
export class SourceChangedError extends Error {
  override readonly name = 'SourceChangedError';
  readonly code = 'SourceChanged';
}

/** The object must be restored before it can be read. */
export class ArchivedObjectError extends Error {
  override readonly name = 'InvalidObjectState';
  readonly code = 'InvalidObjectState';
}

export class InsufficientDiskSpaceError extends Error {
  override readonly name = 'InsufficientDiskSpaceError';
  readonly code = 'InsufficientDiskSpace';
}

/** Before anything is fetched for which there is no room. `purpose` says what takes so much. */
export function tooLittleSpace(needed: number, free: number, purpose = ''): InsufficientDiskSpaceError {
  return new InsufficientDiskSpaceError(
    `Not enough free disk space: ${inThousands(needed)} bytes are needed${purpose}, ${inThousands(free)} are available.`,
  );
}

/** All has arrived and was found right, but it could not take its place. */
export class DestinationInUseError extends Error {
  override readonly name = 'DestinationInUseError';
  readonly code = 'DestinationInUse';
  readonly filePath: string;
  readonly partialPath: string;
  /** What the file system calls it; empty when it says nothing. */
  readonly causeCode: string;

  constructor(filePath: string, partialPath: string, cause: unknown) {
    const causeCode = (cause as NodeJS.ErrnoException | undefined)?.code ?? '';
    super(
      `${basename(filePath)} was downloaded and verified, but ${filePath} is in use or can't be replaced${causeCode && ` (${causeCode})`}. The downloaded file was kept at ${partialPath}. Close the file in any app that has it open, then ${retryInTransfers} to finish without downloading it again.`,
      { cause },
    );
    this.filePath = filePath;
    this.partialPath = partialPath;
    this.causeCode = causeCode;
  }
}

/** All has arrived and was found right, but somebody has written the file in its place since the download began. */
export class DestinationChangedError extends Error {
  override readonly name = 'DestinationChangedError';
  readonly code = 'DestinationChanged';

  constructor(filePath: string, partialPath: string) {
    super(
      `${basename(filePath)} was downloaded and verified, but ${filePath} was written or changed meanwhile, and was not replaced. The downloaded file was kept at ${partialPath}. To put it in the place of the other one, ${retryInTransfers}.`,
    );
  }
}

/** Someone asked the download to stop. */
export function pausedError(): Error {
  return Object.assign(new Error('Download paused'), { name: 'AbortError' });
}

/** The server has sent the object as it is now, though only that of before was wanted. */
export function anotherRevision(key: string): Error {
  const message = `The server answered with another revision of ${key} than was asked for.`;
  return Object.assign(new Error(message), { code: 'PreconditionFailed' });
}

/** The server has sent other bytes than those that were asked for. */
export function wrongRange(key: string): Error {
  const message = `The server answered with another part of ${key} than was asked for.`;
  return Object.assign(new Error(message), { code: 'WrongRange' });
}
