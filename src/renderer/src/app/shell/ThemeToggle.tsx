// Switches between the light and dark themes.
import { AnimatePresence, motion } from 'motion/react';
import { useApp } from '../../state/store';
import { easeQuick, Icon } from '../../ui';

export function ThemeToggle() {
  const theme = useApp((app) => app.settings?.theme ?? 'light');
  const other = theme === 'dark' ? 'light' : 'dark';
  const label = `Switch to ${other} mode`;
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      onClick={() => useApp.getState().setTheme(other)}
      className="control press reach grid size-9 shrink-0 place-items-center overflow-hidden rounded-full border border-line bg-raised text-muted hover:text-ink narrow:hidden"
    >
      <AnimatePresence mode="popLayout" initial={false}>
        <motion.span
          key={theme}
          initial={{ y: 14, rotate: -60, opacity: 0 }}
          animate={{ y: 0, rotate: 0, opacity: 1 }}
          exit={{ y: -14, rotate: 60, opacity: 0 }}
          transition={easeQuick}
        >
          <Icon name={theme === 'dark' ? 'moon' : 'sun'} size={17} />
        </motion.span>
      </AnimatePresence>
    </button>
  );
}
