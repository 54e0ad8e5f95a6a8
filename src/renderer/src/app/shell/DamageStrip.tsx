// The strip under the header that says what to do about a damaged database.
import { api } from '../../lib/api';
import { useLoad } from '../../state/use-load';
import { Strip } from '../../ui';

export function DamageStrip() {
  const { data: whatToDo } = useLoad(api.sys.damage, [], { live: true });
  return whatToDo && <Strip label="Damaged data" icon="warning" tone="danger" text={whatToDo} />;
}
