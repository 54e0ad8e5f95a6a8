// Sets the root element's attributes that select the theme and reduced motion in theme.css.
import type { Settings } from '@shared/routes/settings';

export function applyTheme(settings?: Partial<Pick<Settings, 'theme' | 'reduceMotion'>> | null) {
  const { dataset } = document.documentElement;
  dataset.theme = settings?.theme === 'dark' ? 'dark' : 'light';
  if (settings?.reduceMotion === 1) dataset.motion = 'reduced';
  else delete dataset.motion;
}
