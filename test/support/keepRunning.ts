import { App } from '@corvane/shell/app.ts';

/** Imported before the program, this lets it outlive its last window, as an icon beside the clock does. */
const { lockInstance } = App.prototype;
App.prototype.lockInstance = function () {
  this.on('all-windows-closed', () => {});
  setInterval(() => {}, 60_000);
  return lockInstance.call(this);
};
