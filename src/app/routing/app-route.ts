/**
 * The address of every screen. A page that takes parameters gets them as further segments: the on-job page is
 * `JobStart` with the job's id behind it.
 */
export enum AppRoute {
  GoBack = '../',
  Launch = '',

  Login = '/login',
  Lockdown = '/lockdown',
  NewUiLogin = 'new/login',

  Signup = '/signup/',
  PhoneEnter = '/signup/phone',
  PhoneConfirm = '/signup/phone/confirm',
  Invite = '/signup/invite',
  Details = '/signup/details',
  NewUiSignup = 'new/signup',
  NewUiPhoneVerification = 'new/signup/verify',

  ResetPassword = '/password/',
  EnterPhoneLogin = '/password/phone',
  VerifyCode = '/password/verify',
  NewPassword = '/password/reset',
  NewUiForgottenPassword = 'new/forgotten-password/enter-phone',
  NewUiForgottenPasswordVerify = 'new/forgotten-password/verify-code',
  NewUiForgottenPasswordReset = 'new/forgotten-password/reset-password',

  NewUiOnboardingOverview = 'new/onboarding/tasks',

  Home = '/home',
  LoadingHold = 'home/loading-hold',
  JobStart = 'home/job',
  UpcomingJobsOnQueue = 'home/upcoming-jobs-on-queue',
  DriversBookedOnQueue = 'home/drivers-booked-on-queue',
  BiddableJobsOnQueue = 'home/biddable-jobs-on-queue',
  HomeBookReturn = 'home/book-return',

  Dashboard = '/dashboard',
  VehicleSelect = '/vehicles-control',
  Payment = '/payment',
  FinancialPayment = '/financial-payment',
  AddCard = '/add-card',
  Messages = '/messages',
  Dispatch = '/dispatch',
  SelfAllocation = '/self-allocation',
  Statistics = '/statistics',
  StatisticsDetail = '/statistics-detail',
  History = '/history',

  Settings = '/settings',
  GoHomeMode = '/settings/going-home',
  AutoBidMode = '/settings/auto-bid',
  NightMode = '/settings/nightmode',
  FontSize = '/settings/font-size',
  DefaultOnJobLayout = '/settings/job-layout',
  NavigationChoice = '/settings/navigation-choice',
  Developer = '/settings/developer',

  Profile = '/profile',
  PersonalInfo = '/profile/personal-info',
  ConfirmUpdate = '/profile/confirm-update',
  ChangePassword = '/profile/change-password',
  /** Reserved: neither this nor the next one has a page, and nothing leads there. */
  FeesPayment = '/profile/fees-payments',
  Ratings = '/profile/ratings',
  Documents = '/profile/documents',
  DocumentItem = '/profile/documents/item',
  AddDocument = '/profile/documents/add-document',
  CustomiseDocument = '/profile/documents/customise-document',
}

/** The page of the active job, which has no number while it is a new street hire. */
export function jobPage({ id }: { readonly id?: number }): string {
  return `${AppRoute.JobStart}/${id ?? 'streethire'}`;
}
