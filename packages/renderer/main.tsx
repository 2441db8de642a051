/*
 * Starts the renderer in the page's root element, with its global styles.
 */
import { mountRendererRoot } from './app/root/mountRendererRoot.tsx';
import './styles/main.css';

mountRendererRoot(document.getElementById('root')!);
