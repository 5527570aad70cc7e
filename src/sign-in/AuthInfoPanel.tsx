/*
 * Draws the card that stands beside a sign-in form. The words come from the page through props,
 * while the version badge and hint come from a hook, so a page passes nothing about the installed
 * client.
 */
import { AuthBrand } from "./AuthBrand";
import { useInstalledVersionInfo } from "./installedVersion";

interface AuthFeature {
  /**
   * Also the React key in the list, so two features of one panel can't share a title.
   */
  title: string;
  description: string;
}

interface AuthInfoPanelProps {
  title: string;
  description: string;
  features: readonly AuthFeature[];
  footer: string;
}

export function AuthInfoPanel({ title, description, features, footer }: AuthInfoPanelProps) {
  // One result feeds both ends of the card: the badge goes into the brand line as its child, the
  // hint into the status at the bottom.
  const installed = useInstalledVersionInfo();

  return (
    <section className="auth-card auth-info">
      <AuthBrand caption="Командный чат для сообществ и голосовых комнат">
        <span className="auth-chip">{installed.badge}</span>
      </AuthBrand>

      <div className="auth-story">
        <div className="auth-pitch">
          <p className="auth-overline">Рабочая версия клиента</p>
          <h1 className="page-title">{title}</h1>
          <p className="muted">{description}</p>
        </div>
        <ul className="auth-features">
          {features.map((feature) => (
            <li key={feature.title}>
              <h2>{feature.title}</h2>
              <p className="caption">{feature.description}</p>
            </li>
          ))}
        </ul>
      </div>

      <div className="auth-colophon">
        <div className="auth-status">
          <span className="auth-status-dot" aria-hidden="true" />
          <div>
            <strong>Версия клиента определена автоматически</strong>
            <p className="caption">{installed.hint}</p>
          </div>
        </div>
        <p className="caption">{footer}</p>
      </div>
    </section>
  );
}
