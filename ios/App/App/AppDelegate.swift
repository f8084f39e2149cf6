import UIKit
import Capacitor

class AppDelegate: NSObject, UIApplicationDelegate {
    func application(_ application: UIApplication, didFinishLaunchingWithOptions launchOptions: [UIApplication.LaunchOptionsKey: Any]?) -> Bool {
        // By then the app has made its folders, also when it runs for the first time.
        NotificationCenter.default.addObserver(
            self,
            selector: #selector(keepDataOnThisPhone),
            name: UIApplication.didEnterBackgroundNotification,
            object: nil
        )
        return true
    }

    /// Passengers' names, numbers and addresses are neither for the driver's backups nor for the next phone.
    @objc private func keepDataOnThisPhone() {
        let files = FileManager.default
        for folder in [FileManager.SearchPathDirectory.libraryDirectory, .documentDirectory] {
            guard let place = files.urls(for: folder, in: .userDomainMask).first else { continue }
            let contents = (try? files.contentsOfDirectory(at: place, includingPropertiesForKeys: nil)) ?? []
            for var item in contents {
                var values = URLResourceValues()
                values.isExcludedFromBackup = true
                try? item.setResourceValues(values)
            }
        }
    }

    func application(_ application: UIApplication, didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data) {
        NotificationCenter.default.post(name: .capacitorDidRegisterForRemoteNotifications, object: deviceToken)
    }

    func application(_ application: UIApplication, didFailToRegisterForRemoteNotificationsWithError error: Error) {
        NotificationCenter.default.post(name: .capacitorDidFailToRegisterForRemoteNotifications, object: error)
    }

    func application(
        _ application: UIApplication,
        configurationForConnecting connectingSceneSession: UISceneSession,
        options: UIScene.ConnectionOptions
    ) -> UISceneConfiguration {
        let configuration = UISceneConfiguration(name: nil, sessionRole: connectingSceneSession.role)
        configuration.delegateClass = SceneDelegate.self
        return configuration
    }

    func application(
        _ application: UIApplication,
        supportedInterfaceOrientationsFor window: UIWindow?
    ) -> UIInterfaceOrientationMask {
        ApplicationDelegateProxy.shared.application(application, supportedInterfaceOrientationsFor: window)
    }
}
