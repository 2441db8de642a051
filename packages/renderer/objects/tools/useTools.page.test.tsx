import { FolderPen } from 'lucide-react';
import { flushSync } from 'react-dom';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { credentialsStore } from '../../connections/index.ts';
import { expectAccessible } from '../../testing/index.ts';
import { Dialog, DialogContent, DialogTitle, ToastProvider } from '../../ui/index.ts';
import {
  interfaceModeStore,
  type OpenTool,
  type Tool,
  type ToolDialogProps,
  ToolsContext,
} from '../../window/index.ts';
import { MoreMenu } from '../browser/MoreMenu.tsx';
import { useTools } from './useTools.tsx';

let openTool: OpenTool;

function Place() {
  const tools = useTools({
    offers: () => true,
    subjectFor: (_, given) => ({ bucketName: 'photos', currentPath: '2026/', items: [], ...given }),
  });
  openTool = tools.openTool;
  return (
    <>
      <MoreMenu bucketName="photos" currentPath="2026/" openTool={openTool} />
      {tools.dialog}
    </>
  );
}

const show = (tools: readonly Tool[]) =>
  render(
    <ToastProvider>
      <ToolsContext value={tools}>
        <Place />
      </ToolsContext>
    </ToastProvider>,
  );

/** A dialog that names itself and what it was opened for. */
const dialogOf = (name: string) => (props: ToolDialogProps) => (
  <Dialog open={props.isOpen} onOpenChange={props.onOpenChange}>
    <DialogContent aria-describedby={undefined}>
      <DialogTitle>{[name, props.bucketName, props.currentPath, props.tab].join(' ')}</DialogTitle>
    </DialogContent>
  </Dialog>
);
const folderTool = (id: string, more: Partial<Tool>): Tool => ({
  id,
  on: 'folder',
  label: id,
  icon: FolderPen,
  dialog: async () => dialogOf(id),
  ...more,
});
const dialog = page.getByRole('dialog');

const entriesOf = (menu: Element) => [...menu.children].map(({ textContent }) => textContent).filter(Boolean);

test('the More menu has a folder’s tools, section by section, without those that the window hides', async () => {
  interfaceModeStore.getState().applySelection({ useCases: ['files'], showEverything: false });
  await show([
    folderTool('migrate-bucket', { menu: [2, 1] }),
    folderTool('time-travel', { menu: [1, 2] }),
    folderTool('glacier-restore', { menu: [1, 3], useOffer: () => ({ hint: 'Checking' }) }),
    folderTool('deep-links', { menu: [1, 1] }),
    folderTool('create-folder', {}),
    folderTool('athena', { menu: [3, 1] }),
  ]);
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  const menu = page.getByRole('menu');
  await expect.element(menu).toBeVisible();
  expect(entriesOf(menu.element())).toEqual([
    'BUCKET',
    'deep-links',
    'glacier-restoreChecking',
    'TRANSFER',
    'migrate-bucket',
  ]);
  await expectAccessible();
  await page.getByRole('menuitem', { name: 'deep-links' }).click();
  await expect.element(dialog).toHaveAccessibleName('deep-links photos 2026/');
});

test('what was asked for last opens, also when it is loaded first, and what is missing says so', async () => {
  const slow = Promise.withResolvers<(props: ToolDialogProps) => React.ReactNode>();
  await show([
    folderTool('slow', { dialog: () => slow.promise }),
    folderTool('quick', {}),
    folderTool('lost', { dialog: () => Promise.reject(new Error('No such file')) }),
  ]);
  openTool('slow');
  openTool('quick', { currentPath: '', tab: 'history' });
  await expect.element(dialog).toHaveAccessibleName('quick photos history');
  slow.resolve(dialogOf('slow'));
  openTool('lost');
  await expect.element(page.getByRole('alert')).toHaveTextContent('No such file');
  await expect.element(dialog).toHaveAccessibleName('quick photos history');
});

test('a dialog ends with its connection, also when the user comes back to that', async () => {
  await show([folderTool('rename', {})]);
  openTool('rename');
  await expect.element(dialog).toBeVisible();
  // The dialog does not even fade: what it reads would be asked of the other connection.
  flushSync(() => credentialsStore.setState({ profileName: 'other' }));
  expect(dialog.query()).toBeNull();
  flushSync(() => credentialsStore.setState({ profileName: '' }));
  expect(dialog.query()).toBeNull();
});
