// How curves are fitted. Measurements need the way of one version, so that stored values stay the same.
#pragma once

int BSRF_crvfit_qur_vers();
void BSRF_crvfit_version(int version);

class BSRF_fitting {  // another version for as long as this lives
public:
    explicit BSRF_fitting(int version) { BSRF_crvfit_version(version); }
    ~BSRF_fitting() { BSRF_crvfit_version(m_before); }
    BSRF_fitting(const BSRF_fitting&) = delete;

private:
    const int m_before = BSRF_crvfit_qur_vers();
};
constexpr int BSRF_measuring_version = 18990;
