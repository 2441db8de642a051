export { TwoPaneCompareDialog } from './TwoPaneCompareDialog.tsx';
