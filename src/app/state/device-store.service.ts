import { inject, Injectable } from '@angular/core';
import { ReplaySubject, skip } from 'rxjs';

import type { ChatMessage } from '../../chat/model/chat-message';
import type { ActiveJob } from '../../jobs/model/active-job';
import type { JobIdentity } from '../../jobs/model/job-identity';
import type { JobRecord } from '../../jobs/model/job-record';
import { LoggingService } from '../../logging/logging.service';
import type { PaxRegMessage } from '../../paxregister/model/pax-reg-message';
import { KeyValueStorage } from '../../platform/key-value-storage';
import { SecureStorage } from '../../platform/secure-storage';
import { ObservableValue } from '../../ui/streams';
import { ActiveJobStorage } from './active-job-storage';
import { ActiveJobSubject } from './active-job-subject';
import { DeviceIdService } from './device-id.service';
import { defaultDevicePreferences, DevicePreferences } from './device-preferences';
import { MergingSubject } from './merging-subject';
import { OrderedSubject } from './ordered-subject';
import type { DriverAndFleet, PerDriverAndFleet } from './per-driver-and-fleet';
import type {
  HomeTimeChoice,
  LastVehicle,
  LockdownDetails,
  PreviousJob,
  RegisterStage,
  RejectCountEntry,
  ShortBreak,
  SinBinEntry,
  StoredUser,
  UnsettledCharge,
} from './stored-records';

/** Each item under its storage key, in the order in which they are loaded. */
const createItems = () => ({
  USER: new MergingSubject<StoredUser>({ id: null, name: null, pictureUrl: null, phoneNo: null }),
  ACTIVE_JOB: new ActiveJobSubject(),
  DEVICE_PREFERENCES: new MergingSubject<DevicePreferences>(defaultDevicePreferences),
  PREVIOUS_JOB: item<PreviousJob>(),
  // An older version of the app kept a single list.
  CHAT_MESSAGES: item<PerDriverAndFleet<readonly ChatMessage[]> | readonly ChatMessage[]>(),
  REGISTER_STAGE: new MergingSubject<RegisterStage>({ userId: null, step: null }),
  SIN_BIN_USERS: item<PerDriverAndFleet<SinBinEntry>>(),
  REJECT_COUNT_USERS: item<PerDriverAndFleet<RejectCountEntry>>(),
  VEHICLE_USERS: item<PerDriverAndFleet<LastVehicle>>(),
  PRE_DEFINED_MSGS: item<readonly string[]>(),
  LOCKDOWN_DETAILS: item<LockdownDetails>(),
  LAST_SHORT_BREAK: item<readonly ShortBreak[]>(),
  HOME_TIME: item<HomeTimeChoice>(),
  HAS_SHOWN_BG_LOC_POPUP: item<boolean>(),
  HAS_SHOWN_DRAW_OVER_OTHER_APPS_POPUP: item<boolean>(),
  REMEMBER_USER_PASSWORD: item<boolean>(),
  STORED_PASSWORD: item<string>(),
  SHOW_EXPIRED_DOCUMENTS: item<boolean>(),
  PAX_REG_MESSAGES: item<readonly PaxRegMessage[]>(),
  NEXT_NPS_SURVEY_TIME: item<number>(),
  SUMUP_MERCHANT_FINGERPRINT: item<string>(),
  UNSETTLED_CHARGES: item<PerDriverAndFleet<UnsettledCharge>>(),
});

type StoreKey = keyof ReturnType<typeof createItems>;
/** Whoever reads these relies on a list, so what another version may have left there counts as none. */
const lists: readonly StoreKey[] = ['PRE_DEFINED_MSGS', 'LAST_SHORT_BREAK', 'PAX_REG_MESSAGES'];
type Item = OrderedSubject<unknown>;

/** What survives a restart of the app. Every change is written to the phone at once. */
@Injectable({ providedIn: 'root' })
export class DeviceStoreService {
  private readonly logger = inject(LoggingService).getLogger('DeviceStoreService');
  private readonly deviceIds = inject(DeviceIdService);
  private readonly storage = inject(KeyValueStorage);
  private readonly secureStorage = inject(SecureStorage);
  private readonly activeJobStorage = inject(ActiveJobStorage);
  private readonly items = createItems();
  private readonly knownDeviceId = new ReplaySubject<string>(1);

  /** Gives the id once it is known, then ends. */
  readonly deviceId = this.knownDeviceId.asObservable();

  readonly user = shown(this.items.USER);
  readonly clearUser = clearer(this.items.USER);

  /** The job that the driver works on. */
  readonly activeJob = shown(this.items.ACTIVE_JOB);
  /** What belongs to the active job ends with this: another one, given here, takes its place, or null for none. */
  readonly jobHandover = this.items.ACTIVE_JOB.handover;

  /** Null on a fresh install, until the driver first changes one. */
  readonly devicePreferences = shown(this.items.DEVICE_PREFERENCES);
  /** Changes the given fields; null forgets them all. */
  readonly setDevicePreferences = setter(this.items.DEVICE_PREFERENCES);

  /** What is still needed of the last job. */
  readonly previousJob = shown(this.items.PREVIOUS_JOB);
  readonly clearPreviousJob = clearer(this.items.PREVIOUS_JOB);

  /** The newest chat messages of each conversation, newest first. */
  readonly chatMessages = shown(this.items.CHAT_MESSAGES);
  readonly setChatMessages = setter(this.items.CHAT_MESSAGES);
  readonly clearChatMessages = clearer(this.items.CHAT_MESSAGES);

  readonly registerStage = shown(this.items.REGISTER_STAGE);
  /** Changes the given fields. */
  readonly setRegisterStage = setter(this.items.REGISTER_STAGE);
  readonly clearRegisterStage = clearer(this.items.REGISTER_STAGE);

  readonly sinBinUsers = shown(this.items.SIN_BIN_USERS);
  readonly setSinBinUsers = setter(this.items.SIN_BIN_USERS);

  readonly rejectCountUsers = shown(this.items.REJECT_COUNT_USERS);
  readonly setRejectCountUsers = setter(this.items.REJECT_COUNT_USERS);

  readonly vehicleUsers = shown(this.items.VEHICLE_USERS);
  readonly setVehicleUsers = setter(this.items.VEHICLE_USERS);

  readonly preDefinedMsgs = shown(this.items.PRE_DEFINED_MSGS);
  readonly setPreDefinedMsgs = setter(this.items.PRE_DEFINED_MSGS);

  readonly lockdownDetails = shown(this.items.LOCKDOWN_DETAILS);
  readonly setLockdownDetails = setter(this.items.LOCKDOWN_DETAILS);

  readonly lastShortBreak = shown(this.items.LAST_SHORT_BREAK);
  readonly setLastShortBreak = setter(this.items.LAST_SHORT_BREAK);

  /** Null once the shift has ended, or while the driver has decided nothing. */
  readonly homeTime = shown(this.items.HOME_TIME);
  readonly setHomeTime = setter(this.items.HOME_TIME);

  readonly hasShownBGLocPopup = shown(this.items.HAS_SHOWN_BG_LOC_POPUP);
  readonly setHasShownBGLocPopup = setter(this.items.HAS_SHOWN_BG_LOC_POPUP);

  readonly hasShownDrawOverAppsPopup = shown(this.items.HAS_SHOWN_DRAW_OVER_OTHER_APPS_POPUP);
  readonly setHasShownDrawOverAppsPopup = setter(this.items.HAS_SHOWN_DRAW_OVER_OTHER_APPS_POPUP);

  readonly rememberUserPassword = shown(this.items.REMEMBER_USER_PASSWORD);
  readonly setRememberUserPassword = setter(this.items.REMEMBER_USER_PASSWORD);

  readonly storedPassword = shown(this.items.STORED_PASSWORD);
  readonly setStoredPassword = setter(this.items.STORED_PASSWORD);

  readonly showExpiredDocuments = shown(this.items.SHOW_EXPIRED_DOCUMENTS);
  readonly setShowExpiredDocuments = setter(this.items.SHOW_EXPIRED_DOCUMENTS);

  readonly paxRegMsgQueue = shown(this.items.PAX_REG_MESSAGES);
  readonly setPaxRegMsgQueue = setter(this.items.PAX_REG_MESSAGES);

  /** Epoch milliseconds. */
  readonly nextNpsSurveyTime = shown(this.items.NEXT_NPS_SURVEY_TIME);
  readonly setNextNpsSurveyTime = setter(this.items.NEXT_NPS_SURVEY_TIME);

  readonly sumupMerchantFingerprint = shown(this.items.SUMUP_MERCHANT_FINGERPRINT);
  readonly setSumupMerchantFingerprint = setter(this.items.SUMUP_MERCHANT_FINGERPRINT);

  readonly unsettledCharges = shown(this.items.UNSETTLED_CHARGES);
  readonly setUnsettledCharges = setter(this.items.UNSETTLED_CHARGES);

  /** Changes the given fields. Another account doesn't find the password that was remembered for the last one. */
  setUser(changes: Partial<StoredUser>): void {
    if (changes.id !== undefined && changes.id !== this.user.value?.id) {
      this.setStoredPassword(null);
      this.setRememberUserPassword(null);
    }
    this.items.USER.next(changes);
  }

  /** Makes this the active job, as it is: an accepted offer or a street hire. */
  setActiveJob(job: ActiveJob): void {
    if (!this.isActiveJob(job)) {
      this.keepAsPrevious();
    }
    this.items.ACTIVE_JOB.next(job);
  }

  /** The active job merged with a server's update, which may have given it another number. */
  renewActiveJob(job: ActiveJob): void {
    this.items.ACTIVE_JOB.renew(job);
  }

  /**
   * Changes the given fields of the active job, and only those: all its other records stay the same objects.
   * The changes apply only while the job that they were made for is held; gives whether it was.
   */
  updateActiveJob(madeFor: JobIdentity, changes: JobRecord): boolean {
    return this.items.ACTIVE_JOB.update(madeFor, changes);
  }

  /** Ends when the active job as it is now, or as it is later, is on the phone: before what must survive a restart. */
  activeJobStored(): Promise<void> {
    return this.storage.stored('ACTIVE_JOB');
  }

  /** Whether the job, in whatever state, is the active one; a street hire stays the same job when it gets its number. */
  isActiveJob(job: JobIdentity): boolean {
    return this.items.ACTIVE_JOB.holds(job);
  }

  /** A job that another driver has left on this phone counts as none for this one, and is there again for its own. */
  claimActiveJob(driver: DriverAndFleet | null): void {
    this.items.ACTIVE_JOB.claim(driver);
  }

  /** Ends the active job. */
  clearActiveJob(): void {
    this.keepAsPrevious();
    this.items.ACTIVE_JOB.next(null);
  }

  /**
   * Reads everything, at launch. A record that cannot be read counts as none: the others, above all the active job, must
   * not go with it. Fails when the phone's storage does as a whole; then it can be tried again.
   */
  async loadFromStore(): Promise<void> {
    const reading = Promise.allSettled(this.entries.map(([key]) => this.read(key)));
    const deviceId = await this.deviceIds.getDeviceID();
    const stored = await reading;
    // Secrets lie elsewhere.
    const plain = stored.filter((_, index) => this.entries[index][0] !== 'STORED_PASSWORD');
    if (plain.every(({ status }) => status === 'rejected')) {
      throw (plain[0] as PromiseRejectedResult).reason;
    }
    this.knownDeviceId.next(deviceId);
    this.knownDeviceId.complete();
    this.entries.forEach(([key, item], index) => {
      const record = stored[index];
      if (record.status === 'rejected') {
        this.logger.error('loadFromStore', `${key} cannot be read and counts as none`, record.reason);
      }
      item.next(record.status === 'fulfilled' ? record.value : null);
    });
  }

  /** From now on, each change is written to the phone. */
  watchChanges(): void {
    for (const [key, item] of this.entries) {
      // A failed write reaches the global error handler; the app goes on with the value in memory.
      item.pipe(skip(1)).subscribe((value) => void this.write(key, value));
    }
  }

  /** Keeps what is still needed of the active job, which ends or gives way to the next. */
  private keepAsPrevious(): void {
    const job = this.activeJob.value;
    if (job) {
      const { id, movements, asDirectedPricedAtPD, owner, passengers } = job;
      const stops = job.stops?.map((stop) => ({ ...stop, unsent: undefined }));
      this.items.PREVIOUS_JOB.next({ id, movements, stops, asDirectedPricedAtPD, owner, passengers });
    }
  }

  private get entries(): [StoreKey, Item][] {
    return Object.entries(this.items) as [StoreKey, Item][];
  }

  private async read(key: StoreKey): Promise<unknown> {
    switch (key) {
      case 'ACTIVE_JOB':
        return this.activeJobStorage.read();
      case 'STORED_PASSWORD':
        return this.secureStorage.get(key);
      default: {
        const value = await this.storage.get(key);
        return lists.includes(key) && !Array.isArray(value) ? null : value;
      }
    }
  }

  private write(key: StoreKey, value: unknown): Promise<void> {
    switch (key) {
      case 'ACTIVE_JOB':
        return this.activeJobStorage.write(this.items.ACTIVE_JOB.kept);
      case 'STORED_PASSWORD':
        return this.secureStorage.set(key, value as string | null);
      default:
        return this.storage.set(key, value);
    }
  }
}

function item<T>(): OrderedSubject<T | null> {
  return new OrderedSubject<T | null>(null);
}

function shown<T>(item: OrderedSubject<T>): ObservableValue<T> {
  return item;
}

function setter<V>(item: { next(value: V): void }): (value: V) => void {
  return (value) => item.next(value);
}

function clearer(item: { next(value: null): void }): () => void {
  return () => item.next(null);
}
