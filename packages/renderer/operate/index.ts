export { hasOperatePanel } from './operateViews.ts';
