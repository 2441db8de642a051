import { ask } from './ask.ts';
import { Chooser } from './chooser.ts';
import { showMessageBox } from './messageBox.ts';

// A key held down since before the dialog came, or since its last answer, answers nothing.
addEventListener(
  'keydown',
  (event) => {
    if (!event.repeat || event.key !== 'Enter') return;
    event.preventDefault();
    event.stopImmediatePropagation();
  },
  true,
);

const content = await ask('content');
document.title = content.title;
document.documentElement.dataset.platform = content.platform;
if (content.kind === 'message') showMessageBox(content);
else new Chooser(content);
