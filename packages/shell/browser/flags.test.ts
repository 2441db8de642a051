/*
 * Fills a small ext4 drive to see what prepareProfile does on a full disk, first with a new
 * profile and then with one that exists.
 */
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { canMakeExt4Drives, Ext4Drive } from '../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { prepareProfile } from './flags.ts';

test.runIf(canMakeExt4Drives)(
  'a full disk keeps no profile that is there from opening, and leaves a new one without half its settings',
  () => {
    using drive = new Ext4Drive(temporaryFolder(), 16);
    mkdirSync(join(drive.path, 'Default'));
    const makeRoom = drive.fill();
    expect(() => prepareProfile(drive.path)).toThrow('ENOSPC');
    // Had the failed call left half a Preferences file, this one would take the profile for an
    // existing one and write no settings.
    makeRoom();
    prepareProfile(drive.path);
    drive.fill();
    prepareProfile(drive.path);
    const preferences = JSON.parse(readFileSync(join(drive.path, 'Default', 'Preferences'), 'utf8'));
    expect(preferences).toMatchObject({ credentials_enable_service: false });
  },
);
