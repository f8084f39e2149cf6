import type { DeviceStoreService } from './device-store.service';
import type { RegisterStage } from './stored-records';

/** How far the driver kept on this phone has come in registering; null when the stage is another driver's. */
export function ownRegisterStage({ user, registerStage }: DeviceStoreService): RegisterStage | null {
  const [id, stage] = [user.value?.id, registerStage.value];
  return id != null && stage?.userId === id ? stage : null;
}
