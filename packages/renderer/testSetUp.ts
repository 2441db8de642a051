import { installApi } from './testing/api.ts';
import './styles/main.css';

installApi();
