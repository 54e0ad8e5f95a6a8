// The footer of the floor's and the hotel's forms: Cancel and the main action.
import type { Action } from '../../state';
import { Button, type ButtonProps } from '../../ui';

interface FormButtonsProps extends Pick<ButtonProps, 'icon' | 'disabled' | 'children'> {
  action: Pick<Action<[]>, 'busy'> & { run: () => unknown };
  onCancel: () => void;
}

export function FormButtons({ action, onCancel, ...main }: FormButtonsProps) {
  return (
    <div className="flex flex-wrap justify-end gap-2.5">
      <Button disabled={action.busy} onClick={onCancel}>
        Cancel
      </Button>
      <Button variant="primary" loading={action.busy} onClick={() => action.run()} {...main} />
    </div>
  );
}
