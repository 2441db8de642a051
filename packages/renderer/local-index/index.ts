export { LocalIndexPanel } from './LocalIndexPanel.tsx';
