// The window's entry point.
// The theme is imported first because it declares the order of the CSS layers.
import './theme.css';
import { createRoot } from 'react-dom/client';
import { App } from './app/App';
import { Crashed } from './app/Crashed';
import { isolateNames } from './lib/text-direction';
import { ErrorBoundary } from './ui';

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element.');

isolateNames();
createRoot(root).render(
  <ErrorBoundary fallback={(retry) => <Crashed onRetry={retry} />}>
    <App />
  </ErrorBoundary>,
);
