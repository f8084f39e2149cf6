import { message } from './msg';

/** A job travels with the same fields in an offer, a follow-on offer and an update. */
type JobField =
  | 'jobNo'
  | 'jobGeneration'
  | 'pTime'
  | 'currentTime'
  | 'jobAttribs'
  | 'despMethod'
  | 'qNo'
  | 'pickupQNo'
  | 'gpsRepFreq'
  | 'gpsRepDist'
  | 'asDirectedPricedAtPd'
  | 'offeredWasFoj'
  | 'offeredWasAutoBid'
  | 'jobAcceptAck'
  | 'jobOfferPushSent'
  | 'jobOfferAccOnExp'
  | 'movementJob'
  | 'movementIndex'
  | 'aaReq'
  | 'smsArriveReq'
  | 'payM'
  | 'accName'
  | 'accNo'
  | 'movementIsCourier'
  | 'usrNo'
  | 'ccNo'
  | 'ccExp'
  | 'askForTicket'
  | 'noStdCharges'
  | 'jobProgress'
  | 'customerStars'
  | 'customerBookings'
  | 'charge'
  | 'reference'
  | 'movementOrdinal'
  | 'placeIndex'
  | 'name'
  | 'pTelNo'
  | 'pAddr'
  | 'pCode'
  | 'pNgrN'
  | 'pNgrE'
  | 'pLat'
  | 'pLong'
  | 'needProof'
  | 'driverNotes'
  | 'countIn'
  | 'countOut'
  | 'addrsIsW3w'
  | 'dAddr'
  | 'dCode'
  | 'dNgrN'
  | 'dNgrE'
  | 'dLat'
  | 'dLong'
  | 'needSign'
  | 'addrsIsQueue'
  | 'movementIsPaxreg'
  | 'addrsIsDropoff'
  | 'addrsIsPaxreg'
  | 'addrsIsNoshow'
  | 'addrsNoshowReason'
  | 'addrsAccuser'
  | 'fareMeterTariff'
  | 'cannotCcConvStreet'
  | 'cannotCcConvRadio'
  | 'umbrellaForceFareMeter'
  | 'cannotEnterCcard'
  | 'showFareDuringJob'
  | 'fareMeterWaitingModeTariff'
  | 'fareMeterTariffChangeMidJob';

/** Every message of the protocol by its name, with its wire ID and the fields that it knows. */
export const WsMsg = {
  // Configuration
  Config: message<
    | 'qName'
    | 'qNo'
    | 'qNgrN'
    | 'qNgrE'
    | 'qLat'
    | 'qLong'
    | 'qRadius'
    | 'maxReject'
    | 'sinBinMins'
    | 'arriveRadius'
    | 'pdRadius'
    | 'pdQueueRadius'
    | 'pobRadius'
    | 'gpsRepFreq'
    | 'gpsRepDist'
    | 'engineerPin'
    | 'tolvexEngineerPin'
    | 'offerTimeout'
    | 'fojOfferTimeout'
    | 'historyDays'
    | 'useOverallClearTime'
    | 'cannotSc'
    | 'cannotFoj'
    | 'mustEnterCashFare'
    | 'showDriverSummary'
    | 'joShowType'
    | 'joShowDest'
    | 'joShowShortDest'
    | 'joShowCharges'
    | 'joShowFlatCharges'
    | 'joShowJobAttribs'
    | 'joShowDriverNotes'
    | 'joShowPassengerName'
    | 'joShowRejectBtn'
    | 'joShowPickup'
    | 'joShowShortPickup'
    | 'joShowPickupTime'
    | 'joShowNotesFirst'
    | 'joContinuousChime'
    | 'joAskToConfirmReject'
    | 'joShowVoucherCharge'
    | 'cradledToAccept'
    | 'offerAllowance'
    | 'joGpsAllowance'
    | 'b4PobShowDest'
    | 'addAttribChargesToNotes'
    | 'canBookOnIfOutside'
    | 'bookOnAfterPd'
    | 'allowBookOnAfterPdNoGps'
    | 'autoBookOnEnabled'
    | 'autoBookOnCount'
    | 'autoBookOnConst'
    | 'autoBookOnAllowance'
    | 'csdAllowed'
    | 'csdConfig'
    | 'is3gAllowed'
    | 'minFallbackMinutes'
    | 'maxFallbackMinutes'
    | 'useNavForAutoEta'
    | 'nomSpeedForAutoEta'
    | 'pdaMustBeInCradle'
    | 'pdaMonitorPowerForStreethires'
    | 'showQDataOnJob'
    | 'showQTaxis'
    | 'showQAjobs'
    | 'showSosButton'
    | 'askToConfirmSos'
    | 'askToConfirmBookOff'
    | 'showPassengerTel'
    | 'autoBookOnAtSignOn'
    | 'mailOption'
    | 'postPobProb'
    | 'prePobProb'
    | 'payMethodName'
    | 'hasSimpleTaximeter'
    | 'revTaximeter'
    | 'showFlagDownBtn'
    | 'convStToRadio'
    | 'convHiredToRadioPob'
    | 'mustBeFreeToClear'
    | 'notCradledIsStPob'
    | 'useRawGps'
    | 'maxQueueUpdateRate'
    | 'showJobAccountName'
    | 'showJobAccountNumber'
    | 'showJobAccountUser'
    | 'minimalRingbackInfo'
    | 'cannotCcUseOnline'
    | 'cannotCcConvStreet'
    | 'cannotCcConvRadio'
    | 'ccConvertNeedsSig'
    | 'mailContinuousChime'
    | 'mailMaxAgeDays'
    | 'bidRadius'
    | 'allowBidding'
    | 'allowManBidListReq'
    | 'fojIsDefault'
    | 'setDestBySearch'
    | 'showBookReturn'
    | 'setDestByAddrSearch'
    | 'addrsShAll'
    | 'addrsShUser'
    | 'addrsShMob'
    | 'addrsExcludeAddr'
    | 'cannotUsePhone'
    | 'stdChargeAccount'
    | 'stdChargeCc'
    | 'stdChargeCash'
    | 'autoNsAccMinDistFromPu'
    | 'autoNsAccMinTimeSincePu'
    | 'autoNsAccMinTimeSinceAcc'
    | 'autoNsAccMinTimeSinceArr'
    | 'autoNsCashMinDistFromPu'
    | 'autoNsCashMinTimeSincePu'
    | 'autoNsCashMinTimeSinceAcc'
    | 'autoNsCashMinTimeSinceArr'
    | 'enforceMinJobDuration'
    | 'tcpKat'
    | 'tcpMdr'
    | 'sirfEeMaxAge'
    | 'polyQueuesCksum'
    | 'autoRefreshQ'
    | 'hideQPos'
    | 'gpsFilterMaxSpeed'
    | 'gpsFilterMaxAlt'
    | 'gpsFilterRecovery'
    | 'gpsLogFileSizeMb'
    | 'goingHomeEnabled'
    | 'noGpsBookOffTime'
    | 'hasCardSwipe'
    | 'hasPrinter'
    | 'hasEmyHwBtn'
    | 'emyHwBtnPtm'
    | 'emyHwBtnPersistency'
    | 'emyHwBtnTimeout'
    | 'emyBtnQuestion'
    | 'emyBtnQuestionTimeout'
    | 'printHeader'
    | 'printFooter'
    | 'mustBeBookedOnToBid'
    | 'allowAutoBidding'
    | 'autoBidMinRadius'
    | 'autoBidMaxRadius'
    | 'qVisibilityRadius'
    | 'convFreeToRadioPd'
    | 'runningFreeTimeout'
    | 'serverIpAddr'
    | 'allowedDriver'
    | 'countryCode'
    | 'stdChargeCp'
    | 'cpLoginAccount'
    | 'cpLoginUser'
    | 'cpLoginPassword'
    | 'cpDeviceType'
    | 'sumupClient'
    | 'sumupClientSecret'
    | 'sumupAffiliateKey'
    | 'sumupRefreshToken'
    | 'showQPosDemotion'
    | 'cannotBookOff'
    | 'autoNsPromoteToTop'
    | 'autoNsPromoteOnOriginalQ'
    | 'zorvSite'
    | 'zorvTrackServerAddr'
    | 'fareMeterIsEnabled'
    | 'fareMeterDisplayOffTime'
    | 'allowProgressToPob'
    | 'fareMeterFreezeWhenStopped'
    | 'showQUpjobs'
    | 'showQBookdrvs'
    | 'useNewBidJobSort'
    | 'taximeterBluetoothOffTimeout'
    | 'driverportalToken'
    | 'driverportalWifiOnly'
    | 'showAutoAcceptJobOffers'
    | 'showSpeakTextDetails'
    | 'acceptJoShowDriverNotes'
    | 'fareMeterWaitingMode'
    | 'showJoCustomerStars'
    | 'reqJoCustomerRating'
    | 'fareMeterQuickCompleteCashJobs'
    | 'fareMeterDisplayTariffLabel'
    | 'fareMeterDisplayMeteredBreakdown'
    | 'fareMeterTariffSelect'
    | 'hideCcardCharges'
    | 'showQNameWithAddress'
    | 'autoWaitAndReturnJob'
    | 'bingMapsKey'
    | 'googleMapsKey'
    | 'googleMapsWebUrl'
    | 'shortBreakEnable'
    | 'shortBreakDurationMins'
    | 'shortBreakInterval'
    | 'editDriverAppViasEnable'
    | 'driverportalUrl'
    | 'taximeterBookOffOnBluetoothOff'
    | 'driverportalAllowed'
    | 'allowProgressToComplete'
    | 'fareMeterDisplayTotalDistance'
    | 'vexoReleaseVersion'
    | 'taximeterBookOffOnTaximeterOff'
    | 'driverBreakDisable'
    | 'paxRegNoshow'
    | 'chatmailNotificationEnabled'
    | 'dAppEnterFgMsgDisabled'
    | 'enterFgJobCheckDisabled'
    | 'gpsFilterMaxAcc'
    | 'gpsDistCheckRecovery'
  >('CFG'),

  // Link, session and diagnostics
  SgnOn: message<
    | 'badgeNo'
    | 'taxiNo'
    | 'regNo'
    | 'telNo'
    | 'passwrd'
    | 'jwt'
    | 'swVer'
    | 'serialNo'
    | 'imeiNo'
    | 'deviceType'
    | 'simCardNo'
    | 'mobileNetworkCode'
    | 'cell'
    | 'connectionFlags'
    | 'serviceProviderName'
    | 'pdaOs'
    | 'appIdentifier'
    | 'navSoftware'
    | 'navVersion'
    | 'navMaps'
    | 'isLockedDown'
  >('SON'),
  SgnOnResp: message<
    | 'signOnRet'
    | 'signOnTxt'
    | 'currentTime'
    | 'needToReRegister'
    | 'taxiNo'
    | 'zorvVehicle'
    | 'navIsAllowed'
    | 'badgeNo'
    | 'ondrelMsgAckVersion'
  >('SOR'),
  SgnOff: message<'prevJobNo'>('SOF'),
  Connection: message<
    'taxiNo' | 'serialNo' | 'connMode' | 'accessPointName' | 'mobileNetworkCode' | 'wifiNetworkName'
  >('CO'),
  CmndSignOff: message<'reason' | 'forceJobCancel'>('CSO'),
  EchoTest: message<'echoTestData'>('ET'),
  EchoResp: message('ERSP'),
  Ack: message('ACK'),
  Error: message<'errorMsg' | 'errorErr' | 'errorErrStr'>('ERROR'),
  DAppFg: message<'dAppFgJobCheck' | 'dAppFgFojOfferCheck'>('DAFG'),
  ConvTbl: message<'curName' | 'rate'>('COT'),
  ZapDatabase: message<'zapIdent' | 'zapKey'>('ZAP'),
  LogDownloadRq: message<'qNo' | 'pTime' | 'currentTime'>('LDQ'),
  LogDownload: message<'jobGeneration' | 'body'>('LD'),
  UpgradePortalRequest: message<'computer'>('UPR'),
  FileUploadRq: message<'reference' | 'signData' | 'swVer'>('FUQ'),
  FileUpload: message<'reference' | 'signData' | 'fileUpIndex' | 'fileUpNumBlocks' | 'fileUpData'>('FU'),

  // Status, position and routes
  DriverStatus: message<
    | 'taxiNo'
    | 'jobNo'
    | 'jobGeneration'
    | 'movementJob'
    | 'movementIndex'
    | 'jobProgress'
    | 'prevJobNo'
    | 'qNo'
    | 'nextPickupEta'
    | 'destinationEta'
    | 'sinBinExpiry'
    | 'currentTime'
    | 'cell'
    | 'connectionFlags'
    | 'gsmHistory'
    | 'goingHomeMin'
  >('DS'),
  DriverStatusReq: message('DSR'),
  GpsUpdate: message<
    | 'taxiNo'
    | 'jobNo'
    | 'prevJobNo'
    | 'qNo'
    | 'currentTime'
    | 'cell'
    | 'connectionFlags'
    | 'gsmHistory'
    | 'echoFlag'
    | 'driverStatus'
    | 'gpsAcc'
    | 'gpsDir'
    | 'gpsLat'
    | 'gpsLong'
    | 'gpsVel'
  >('GU'),
  GpsUpdateReq: message('GR'),
  TrackingParams: message<'gpsRepFreq' | 'gpsRepDist'>('TP'),
  ZorvTrack: message<
    | 'taxiNo'
    | 'zorvVehicle'
    | 'badgeNo'
    | 'zorvSite'
    | 'jobNo'
    | 'currentTime'
    | 'accessPointName'
    | 'mobileNetworkCode'
    | 'cell'
    | 'connectionFlags'
    | 'dNgrE'
    | 'dNgrN'
  >('RT'),
  Sc: message<'jobNo'>('STC'),
  RoutingRequest: message<
    | 'jobNo'
    | 'name'
    | 'pTime'
    | 'qNo'
    | 'how'
    | 'quantity'
    | 'pNgrE'
    | 'pNgrN'
    | 'dNgrE'
    | 'dNgrN'
    | 'pLat'
    | 'pLong'
    | 'dLat'
    | 'dLong'
    | 'navIsAllowed'
  >('ROQ'),
  RoutingResponse: message<
    'prevJobNo' | 'jobGeneration' | 'tripDist' | 'tripDuration' | 'placeIndex' | 'routeVertices' | 'routeWays'
  >('ROP'),

  // Chat, alarm and directions
  Mail: message<'mailNo' | 'operatorName' | 'body' | 'optionNo' | 'option' | 'offerTimeout'>('M'),
  MailResp: message<'mailNo' | 'optionNo'>('MR'),
  NewChatmailMessage: message('NCM'),
  Report: message<'body'>('REP'),
  Emerg: message('EM'),
  RttReq: message('RTR'),
  Alarm: message<'reason' | 'jobNo'>('ALA'),
  DirReq: message<'jobNo'>('DIR'),
  Dir: message<'jobNo' | 'how'>('DI'),

  // Queues, destination, bidding, going home, sin bin
  QList: message<'qNo' | 'jobs' | 'taxis' | 'biddableJobs' | 'newBiddableJobsAvailable'>('QL'),
  QListReq: message<'qNo' | 'announceNewBiddableJobs'>('QLR'),
  QBkOn: message<'qNo' | 'qPos' | 'currentTime'>('BON'),
  QBkOff: message<'qNo'>('BOF'),
  QPos: message<'qNo' | 'qPos' | 'reason'>('QPR'),
  CmndBookOff: message<'reason'>('CBO'),
  CmndBookOn: message<'qNo' | 'qPos' | 'reason'>('CBON'),
  QStatus: message<'qNo' | 'qStatus'>('QS'),
  NewPolyQueues: message<'polyQueuesCksum'>('NPQ'),
  QDefUpdateReq: message<'taxiNo'>('QDU'),
  QDefUpdateResp: message<'qNo' | 'qName' | 'qNgrN' | 'qNgrE' | 'qLat' | 'qLong' | 'qRadius' | 'qPos'>(
    'QDUR',
  ),
  BookedOnSyncReq: message<'taxiNo'>('BOS'),
  SetDestination: message<'jobNo' | 'dAddr' | 'dNgrN' | 'dNgrE' | 'dLat' | 'dLong' | 'qNo' | 'addrsIsQueue'>(
    'SD',
  ),
  GoingHomeReq: message<'goingHomeMin'>('GRQ'),
  GoingHomeReject: message<'reason'>('GHR'),
  CmndSinBin: message<'reason' | 'sinBinMins'>('CSB'),
  AucList: message('AL'),
  AucListReq: message('ALR'),
  AucBid: message<'qNo' | 'jobNo'>('AB'),
  AutoBidReq: message<'autoBidRadius'>('RAB'),
  BidJobListReq: message<'qNo'>('BJLR'),
  BidJobList: message<'jobNo' | 'pAddr' | 'dAddr' | 'tripDist'>('BJL'),
  UpjobsListReq: message<'qNo'>('UJLR'),
  UpjobsList: message<'qNo' | 'pAddr' | 'dAttrAbbrev' | 'vAttrAbbrev' | 'pTime' | 'dAddr' | 'tripDist'>(
    'UJL',
  ),
  BookdrvrsListReq: message<'qNo'>('BDLR'),
  BookdrvrsList: message<'qNo' | 'dName' | 'vName' | 'dAttrAbbrev' | 'vAttrAbbrev' | 'wTime'>('BDL'),

  // Job offers and job state
  Job: message<JobField>('J'),
  JobOfferReq: message<'jobNo' | 'despMethod'>('JOR'),
  Accept: message<'jobNo' | 'eta' | 'despMethod'>('AC'),
  Reject: message<'jobNo' | 'autoReject' | 'autoRejectReason' | 'qBookOff'>('RE'),
  FollowOnJob: message<'qNo' | 'destinationEta'>('FOJ'),
  FojOffer: message<JobField>('FOJOFR'),
  FojOfrAcc: message<'jobNo'>('FOJACC'),
  FojOfrRej: message<'jobNo'>('FOJREJ'),
  JobUpdate: message<JobField>('JU'),
  JobCancel: message<'jobNo' | 'reason' | 'restorePos' | 'cancelIsScrub'>('JC'),
  AutoCreateJob: message<'autoJobType' | 'fareAllAvailableTariffs'>('ACJ'),
  StreetHire: message<'pob'>('STH'),

  // Job progress, completion and payment
  Aa: message<'jobNo' | 'movementJob' | 'movementIndex' | 'jobProgress'>('AA'),
  Pob: message<
    | 'jobNo'
    | 'movementJob'
    | 'movementIndex'
    | 'jobProgress'
    | 'countIn'
    | 'countOut'
    | 'pickupName'
    | 'name'
    | 'signData'
    | 'currentTime'
    | 'asynchronous'
  >('PO'),
  Problem: message<'jobNo' | 'problemDesc'>('PR'),
  AutoNoShow: message<'jobNo'>('ANS'),
  JobComp: message<
    | 'jobNo'
    | 'movementJob'
    | 'movementIndex'
    | 'jobProgress'
    | 'countIn'
    | 'countOut'
    | 'chargeName'
    | 'quantity'
    | 'payM'
    | 'tripDist'
    | 'tripDeadDist'
    | 'ccNo'
    | 'ccExp'
    | 'ccCvv'
    | 'name'
    | 'signData'
    | 'cpAuthOk'
    | 'cpAuthText'
    | 'cpAuthAmount'
    | 'cpDeviceSn'
    | 'cpAuthAttempts'
    | 'cpAuthSuccesses'
    | 'cpAuthMiscFailures'
    | 'cpAuthNetworkFailures'
  >('PD'),
  CcPaymentAuthorised: message<'jobNo' | 'ccAuthOk' | 'ccAuthText'>('CCA'),
  TicketNum: message<'ticketNum' | 'jobNo' | 'taxiNo'>('TKN'),
  BookReturn: message<'pTime' | 'name' | 'relatedJobNo' | 'locationHint'>('BRJ'),
  PriceCalcRequest: message<
    | 'jobNo'
    | 'movementJob'
    | 'movementIndex'
    | 'tripDist'
    | 'tripDeadDist'
    | 'qNo'
    | 'dAddr'
    | 'dCode'
    | 'dNgrN'
    | 'dNgrE'
    | 'dLat'
    | 'dLong'
  >('PCR'),
  WaitRtnReq: message<'jobNo' | 'movementJob'>('WARRQ'),
  WaitRtnResp: message<'waitRtnErrorStr'>('WARRP'),
  SetViasReq: message<
    'jobNo' | 'movementJob' | 'jobGeneration' | 'pAddr' | 'pCode' | 'pLat' | 'pLong' | 'qNo'
  >('VIARQ'),
  PassengerRegister: message<'jobNo' | 'paxRegNoshow' | 'addrsAccuser' | 'currentTime' | 'asynchronous'>(
    'PXRG',
  ),
  CustRatingRequest: message<'jobNo'>('CRRQ'),
  CustRatingResponse: message<'jobNo' | 'customerRating'>('CRRP'),
  TaxiSumupAuthorizeReq: message('TSARQ'),
  TaxiSumupAuthorizeResp: message<
    'sumupAuthToken' | 'sumupAuthTokenExpiry' | 'sumupAuthTokenError' | 'sumupAuthTokenErrorDesc'
  >('TSARP'),
  EcommRequest: message<
    | 'ecommMode'
    | 'ecommJob'
    | 'ecommCents'
    | 'ecommCardCvv'
    | 'ecommCardKhash'
    | 'ecomm3dToken'
    | 'ecommDevIpaddr'
    | 'ecommDevAccept'
    | 'ecommDevAgent'
    | 'ecommDevSession'
  >('ECOMQ'),
  EcommResponse: message<'ecommJob' | 'ecommAuthCode' | 'ecommError' | 'ecomm3dUrl' | 'ecomm3dToken'>(
    'ECOMP',
  ),

  // Other clients of the dispatch server, never sent to this app
  MbLogOn: message<'accNo' | 'usrNo' | 'passwrd' | 'swVer' | 'serialNo' | 'simCardNo' | 'connMode'>('LON'),
  MbLogOnResp: message<
    | 'logOnRet'
    | 'reason'
    | 'currentTime'
    | 'pAddr'
    | 'ticketAge'
    | 'autoLogoff'
    | 'tcpKat'
    | 'tcpMdr'
    | 'tolvexEngineerPin'
    | 'ticketSeq'
    | 'csdAllowed'
    | 'minFallbackMinutes'
    | 'maxFallbackMinutes'
    | 'allowQuote'
    | 'availAttribs'
    | 'jobAttribs'
  >('LOR'),
  MbLogOff: message<'accNo' | 'usrNo'>('LOF'),
  MbBookJob: message<
    | 'accNo'
    | 'usrNo'
    | 'passwrd'
    | 'ticketNum'
    | 'name'
    | 'dAddr'
    | 'dCode'
    | 'dNgrE'
    | 'dNgrN'
    | 'jobQuote'
    | 'jobAttribs'
    | 'isKiosk'
    | 'pTelNo'
    | 'ccNo'
    | 'ccExp'
    | 'ccAuthText'
    | 'bookReturnTripTime'
    | 'bookNormalJob'
  >('MJ'),
  MbGetQuote: message<
    | 'accNo'
    | 'usrNo'
    | 'passwrd'
    | 'dAddr'
    | 'dCode'
    | 'dNgrE'
    | 'dNgrN'
    | 'jobGeneration'
    | 'jobAttribs'
    | 'isKiosk'
  >('MQ'),
  MbBookJobRes: message<'bookJobRet' | 'reason' | 'ticketSeq' | 'jobNo'>('MJR'),
  MbQuoteRes: message<'jobGeneration' | 'bookJobRet' | 'reason' | 'jobQuote'>('MQR'),
  MbFlush: message<'accNo' | 'usrNo'>('MFL'),
  CtiCallMonitor: message<'ctiExtension' | 'ctiMonitorIn' | 'ctiMonitorOut'>('CTM'),
  CtiCallInfo: message<
    | 'ctiExtension'
    | 'ctiCaller'
    | 'ctiCalled'
    | 'ctiDialled'
    | 'ctiLine'
    | 'ctiResult'
    | 'ctiOfferDuration'
    | 'ctiCallDuration'
    | 'ctiTransferFrom'
  >('CTI'),
  CtiDial: message<'ctiExtension' | 'ctiDialled' | 'ctiRings' | 'ctiOrigin'>('CTD'),
  CtiDialResult: message<'ctiExtension' | 'ctiDialled' | 'ctiLine' | 'ctiResult'>('CTR'),
  RideFindRequest: message<'serialNo' | 'body'>('XFQ'),
  RideFindResponse: message<
    | 'jobNo'
    | 'pNgrN'
    | 'pNgrE'
    | 'taxiNo'
    | 'badgeNo'
    | 'body'
    | 'taxis'
    | 'arriveRadius'
    | 'movementIndex'
    | 'name'
    | 'serialNo'
    | 'signData'
    | 'fileUpData'
    | 'jobGeneration'
    | 'prevJobNo'
    | 'qNo'
  >('XFR'),
  QueryResponse: message<'prevJobNo' | 'jobGeneration' | 'body' | 'qNo' | 'qName' | 'reference'>('XQL'),
  SmslConnection: message<
    'serialNo' | 'connMode' | 'wifiNetworkName' | 'simCardNo' | 'usrNo' | 'passwrd' | 'swVer'
  >('SLCO'),
  SmslRequest: message<'mailNo' | 'telNo' | 'body'>('SLRQ'),
  SmslResponse: message<'mailNo' | 'smsArriveReq' | 'autoReject'>('SLRP'),
  AddrsRequest: message<
    | 'taxiNo'
    | 'addrsMatch'
    | 'addrsLimit'
    | 'addrsShAll'
    | 'addrsShUser'
    | 'addrsShMob'
    | 'addrsExcludeAddr'
    | 'jobNo'
  >('ADRQ'),
  AddrsResponse: message<
    'addrsCount' | 'addrsOrder' | 'dAddr' | 'dCode' | 'dNgrN' | 'dNgrE' | 'dLat' | 'dLong'
  >('ADRP'),
  TaxiAvailReq: message<
    | 'taxiAvailFlags'
    | 'despatchGroup'
    | 'name'
    | 'pTime'
    | 'pAddr'
    | 'pCode'
    | 'pNgrN'
    | 'pNgrE'
    | 'dAddr'
    | 'dCode'
    | 'dNgrN'
    | 'dNgrE'
    | 'tripDuration'
    | 'jobAttribs'
    | 'dAttrFull'
    | 'vAttrFull'
    | 'accNo'
    | 'accShortName'
    | 'usrNo'
    | 'bannedDrivers'
  >('TARQ'),
  TaxiAvailResp: message<'taxiAvailStatus' | 'taxiNo' | 'poolIdleTime'>('TARP'),
};

/** A message of the named class, such as `WsMessage<'Config'>`. */
export type WsMessage<Name extends keyof typeof WsMsg> = InstanceType<(typeof WsMsg)[Name]>;
