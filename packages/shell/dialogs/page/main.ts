import type { ChooserContent, MessageBoxContent } from '../messages.ts';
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

const data = document.getElementById('content')!.textContent;
const content = JSON.parse(data) as MessageBoxContent | ChooserContent;
document.documentElement.dataset.platform = content.platform;
if (content.kind === 'message') showMessageBox(content);
else new Chooser(content);
void ask('built');
