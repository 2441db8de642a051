/*
 * Takes the vault dialog through its ways in: making a vault, finding the key file missing, and
 * opening with a wrong and then the right password. The bridge is replaced by answers that share
 * the variable `vault`, so what one call makes, a later one finds. Errors are told apart by their
 * `code`, and the tests check what the dialog shows for each.
 */
import type { OpenVault, VaultFile } from '@corvane/bridge/vault/requests.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../testing/index.ts';
import { EncryptedVaultDialog } from './EncryptedVaultDialog.tsx';

const password = 'four random little words';
const diary: VaultFile = { key: 'x.age', name: 'Diary.txt', size: 1536, addedAt: '2026-07-31T10:00:00Z' };
/**
 * What the folder holds; undefined stands for a folder without a vault. The answers read it when
 * they are called, so a test must set it before it shows the dialog.
 */
let vault: OpenVault | undefined;
/**
 * Kept outside `beforeEach` so that a test can look at its calls.
 */
const close = vi.fn(async () => ({ success: true as const }));

beforeEach(() => {
  vault = undefined;
  review.mockResolvedValue(true);
  answerApi({
    async zavuVaultOpen(given) {
      if (!vault) return { success: false, error: 'There is no vault in this folder.', code: 'NoVault' };
      // Only reached when there is a vault, so a missing one is reported before any password is
      // compared.
      return given.password === password
        ? { success: true, ...vault }
        : { success: false, error: 'This password opens nothing here.', code: 'WrongPassword' };
    },
    async zavuVaultInitialize() {
      vault = { vaultId: '1', files: [], unreadable: 0 };
      return { success: true, ...vault };
    },
    zavuVaultClose: close,
    // Answers as if the user had picked a file, so no system dialog opens.
    zavuVaultChooseFile: async () => ({ success: true, fileId: '7', name: 'Diary.txt', size: 1536 }),
    zavuVaultAddFile: async () => ({ success: true, file: diary }),
  });
});

const show = () =>
  render(
    inWindow(
      <EncryptedVaultDialog isOpen onOpenChange={() => {}} bucketName="papers" currentPath="private/" />,
    ),
  );

test('a vault is made with a password typed twice, and takes files', async () => {
  const { unmount } = await show();
  const make = page.getByRole('button', { name: 'Make the vault' });
  // Without `exact`, the label of the second field would match too, as it also begins with
  // "Password".
  await page.getByLabelText('Password', { exact: true }).fill(password);
  await page.getByLabelText('Password, once more').fill('four random');
  await page.getByRole('checkbox').click();
  await expect.element(page.getByText('It is not the same.')).toBeVisible();
  // The box is ticked by now, so the differing passwords are what holds the button back. Once they
  // agree, it can be clicked.
  await expect.element(make).toBeDisabled();
  await page.getByLabelText('Password, once more').fill(password);
  await make.click();
  await page.getByRole('button', { name: 'Add a file…' }).click();
  await expect.element(page.getByRole('cell', { name: 'Diary.txt', exact: true })).toBeVisible();
  await expectAccessible();
  await unmount();
  // Leaving the screen must close the vault, by the id that `zavuVaultInitialize` gave.
  expect(close).toHaveBeenCalledWith({ vaultId: '1' });
});

test('a vault without its key file asks for that, not for a password, and opens once it is back', async () => {
  // Read at each call, so the same dialog gets another answer once it is switched.
  let isBack = false;
  answerApi({
    zavuVaultOpen: async () =>
      isBack
        ? { success: false, error: 'This password opens nothing here.', code: 'WrongPassword' }
        : { success: false, error: 'Bring it back from the folder.', code: 'KeyMissing' },
  });
  const { unmount } = await show();
  await expect.element(page.getByText('Bring it back from the folder.')).toBeVisible();
  await expectAccessible();
  // From here the answer is `WrongPassword`, which means that the key file was found, and the
  // dialog goes on to ask for the password.
  isBack = true;
  await page.getByRole('button', { name: 'Look again' }).click();
  await expect.element(page.getByLabelText('Password')).toBeVisible();
  await unmount();
});

test('a wrong password says so, and the right one shows what is there', async () => {
  // One file that this password opens and two that it does not; the dialog must list the first and
  // count the others.
  vault = { vaultId: '1', files: [diary], unreadable: 2 };
  const { unmount } = await show();
  await page.getByLabelText('Password').fill('wrong');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('This password opens nothing here.')).toBeVisible();
  // `fill` replaces the wrong password that was typed before, and the dialog must accept another
  // try after the error.
  await page.getByLabelText('Password').fill(password);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('2 files here have another password.')).toBeVisible();
  await expect.element(page.getByRole('cell', { name: 'Diary.txt', exact: true })).toBeVisible();
  await unmount();
});
