/*
 * Builds the call of osascript that shows an icon in the macOS menu bar, with its script as an
 * argument and the icon's path after it. The script reads views as lines of JSON from its input,
 * rebuilds the menu for each and answers "shown"; a chosen line sends its id. When the input ends,
 * the script quits and the icon goes with it.
 */
import type { IconProgram } from './scriptIcon.ts';

/**
 * Input arrives in pieces, so the text after the last line break waits in `text` for the next
 * piece. Each notification covers one piece only, which is why `read` asks for the next at its
 * end. The doubled backslashes leave \n for the script to read. Automatic enabling is off, as it
 * would override `enabled`.
 */
const script = `
ObjC.import('Cocoa');
function run([path]) {
  const app = $.NSApplication.sharedApplication;
  app.setActivationPolicy($.NSApplicationActivationPolicyAccessory);
  const item = $.NSStatusBar.systemStatusBar.statusItemWithLength($.NSVariableStatusItemLength);
  const image = $.NSImage.alloc.initWithContentsOfFile(path);
  image.size = $.NSMakeSize(18, 18);
  item.button.image = image;

  const input = $.NSFileHandle.fileHandleWithStandardInput;
  const output = $.NSFileHandle.fileHandleWithStandardOutput;
  const tell = (word) => output.writeData($(word + '\\n').dataUsingEncoding($.NSUTF8StringEncoding));
  const show = ({ tooltip, menu }) => {
    item.button.toolTip = tooltip;
    const lines = $.NSMenu.alloc.init;
    lines.autoenablesItems = false;
    for (const entry of menu) {
      if (!entry) {
        lines.addItem($.NSMenuItem.separatorItem);
        continue;
      }
      const line = $.NSMenuItem.alloc.initWithTitleActionKeyEquivalent(entry.label, 'choose:', '');
      line.target = target;
      line.tag = entry.id;
      line.enabled = entry.enabled;
      lines.addItem(line);
    }
    item.menu = lines;
    tell('shown');
  };
  let text = '';
  const read = () => {
    const data = input.availableData;
    if (Number(data.length) === 0) return app.terminate(null);
    text += $.NSString.alloc.initWithDataEncoding(data, $.NSUTF8StringEncoding).js;
    const views = text.split('\\n');
    text = views.pop();
    for (const view of views) show(JSON.parse(view));
    input.waitForDataInBackgroundAndNotify;
  };
  ObjC.registerSubclass({
    name: 'TrayTarget',
    superclass: 'NSObject',
    methods: {
      'choose:': { types: ['void', ['id']], implementation: (line) => tell(String(line.tag)) },
      'read:': { types: ['void', ['id']], implementation: read },
    },
  });
  const target = $.TrayTarget.alloc.init;
  $.NSNotificationCenter.defaultCenter.addObserverSelectorNameObject(
    target, 'read:', $.NSFileHandleDataAvailableNotification, input);
  input.waitForDataInBackgroundAndNotify;
  app.run;
}
`;

/** Shows the icon in the menu bar of macOS. */
export const menuBar = (icon: string): IconProgram => ({
  program: '/usr/bin/osascript',
  args: ['-l', 'JavaScript', '-e', script, icon],
  environment: {},
});
